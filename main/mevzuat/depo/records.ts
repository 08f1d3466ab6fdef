// Everything that enters the legislation store is made into its record here.
import { createHash } from 'node:crypto';
import type { MevzuatKaynakBicimi, MevzuatKaynakTuru } from '#shared/mevzuat/kayit/kinds.ts';
import {
  type AyristirilmisMadde,
  type AyristirilmisMevzuat,
  kanonikMevzuatMetni,
  type Ozelge,
} from '#shared/mevzuat/kayit/parsed.ts';
import type { MaddeKaydi, MevzuatKaydi } from '#shared/mevzuat/kayit/record.ts';
import { ozelgeKunyesiniYaz } from '#shared/mevzuat/kayit/ruling-head.ts';
import { htmlToText, inlineText } from '#shared/mevzuat/metin/html-text.ts';
import { aramaKatla } from '#shared/mevzuat/metin/search-words.ts';

export const sha256Metin = (metin: string): string => createHash('sha256').update(metin).digest('hex');

/**
 * The digest covers the words of the article alone, so a change of heading or state does not show
 * in it and must be compared separately. The folded copies serve the search, while the original
 * heading and text are kept beside them.
 */
const maddeKaydi = (madde: AyristirilmisMadde): MaddeKaydi => ({
  ...madde,
  metinSha256: sha256Metin(madde.metin),
  aramaBaslik: aramaKatla(madde.baslik ?? ''),
  aramaMetin: aramaKatla(madde.metin),
});

/** A text that repeats an article's number: the first one keeps the key, the later ones are counted. */
function withUniqueKeys(maddeler: readonly AyristirilmisMadde[]): AyristirilmisMadde[] {
  // Three articles with the key "madde:5" become "madde:5", "madde:5:2" and "madde:5:3". The count
  // follows the order of the text, so the same text gets the same keys at each reading, which the
  // comparison of versions by key depends on.
  const taken = new Map<string, number>();
  return maddeler.map((madde) => {
    const times = (taken.get(madde.anahtar) ?? 0) + 1;
    taken.set(madde.anahtar, times);
    return times === 1 ? madde : { ...madde, anahtar: `${madde.anahtar}:${times}` };
  });
}

/**
 * kaynakSha256 and bayt are passed on as given and may be null; the digest of the text itself is
 * worked out in mevzuatKaydi.
 */
interface MevzuatKaynagi {
  parsed: AyristirilmisMevzuat;
  kaynakAnahtari: string;
  kaynakTuru: MevzuatKaynakTuru;
  kaynakBicimi: MevzuatKaynakBicimi;
  kaynakUrl: string | null;
  resmiUrl: string | null;
  erisimTarihi: string;
  kaynakSha256: string | null;
  bayt: number | null;
  not?: string | null;
}

export function mevzuatKaydi({ parsed, ...kaynak }: MevzuatKaynagi): MevzuatKaydi {
  // Keys are made unique before anything else, because the version's digest and the stored
  // articles must be built from the same list. Only the articles enter that digest, so another
  // access time, source file or head leaves it unchanged.
  const maddeler = withUniqueKeys(parsed.maddeler);
  return {
    belge: {
      tur: parsed.tur,
      numara: parsed.numara,
      kaynakAnahtari: kaynak.kaynakAnahtari,
      kaynakTuru: kaynak.kaynakTuru,
      ad: parsed.ad,
      kurum: null,
      yayimTarihi: parsed.kabulTarihi,
      resmiGazeteTarihi: parsed.resmiGazeteTarihi,
      resmiGazeteSayisi: parsed.resmiGazeteSayisi,
      resmiUrl: kaynak.resmiUrl,
    },
    surum: {
      sha256: sha256Metin(kanonikMevzuatMetni({ maddeler })),
      kaynakSha256: kaynak.kaynakSha256,
      kaynakBicimi: kaynak.kaynakBicimi,
      kaynakUrl: kaynak.kaynakUrl,
      erisimTarihi: kaynak.erisimTarihi,
      bayt: kaynak.bayt,
      ad: parsed.ad,
      ustBilgi: parsed.ustBilgi || null,
      note: kaynak.not ?? null,
    },
    maddeler: maddeler.map(maddeKaydi),
  };
}

/** A text that is kept in one piece. */
export const tekMadde = (baslik: string, metin: string): MaddeKaydi =>
  maddeKaydi({ sira: 1, tur: 'metin', no: '1', anahtar: 'metin:1', baslik, metin, yururluk: 'yururlukte' });

/**
 * Marks the border between heading and text. Without it "ab" with "c" and "a" with "bc" would be
 * joined to the same string and share a digest.
 */
const SEPARATOR = '\u241e';
const digestOfPiece = (baslik: string, metin: string) => sha256Metin([baslik, metin].join(SEPARATOR));

/**
 * The document key comes from the ruling's id alone, so id 7 gives "gib-ozelge:7" and a reworded
 * heading does not make another key.
 */
export function ozelgeKaydi(ozelge: Ozelge, erisimTarihi: string): MevzuatKaydi {
  const { baslik, url } = ozelge;
  // A ruling with a blank text is kept with its heading as its text, which leaves something to
  // show and search. Any other text is stored as it came, untrimmed.
  const metin = ozelge.metin.trim() ? ozelge.metin : baslik;
  return {
    belge: {
      tur: 'ozelge',
      numara: ozelge.ozelgeNo,
      kaynakAnahtari: `gib-ozelge:${ozelge.id}`,
      kaynakTuru: 'gib',
      ad: baslik,
      kurum: 'Gelir İdaresi Başkanlığı',
      yayimTarihi: ozelge.tarih,
      resmiGazeteTarihi: null,
      resmiGazeteSayisi: null,
      resmiUrl: url,
    },
    surum: {
      sha256: digestOfPiece(baslik, metin),
      kaynakSha256: null,
      kaynakBicimi: 'json',
      kaynakUrl: url,
      erisimTarihi,
      bayt: null,
      ad: baslik,
      ustBilgi: ozelgeKunyesiniYaz(ozelge),
      note: ozelge.kisaltildi ? 'Özelge metni saklama sınırı nedeniyle kısaltıldı.' : null,
    },
    maddeler: [tekMadde(baslik, metin)],
  };
}

/**
 * Measured in characters after the markup is gone, so a large page with little text still falls
 * short.
 */
const SHORTEST_REPORT = 40;

/**
 * All fields but the first three are gathered in eskiRaporKaydi and spread into the version
 * record, so a field added here would end up there too.
 */
interface EskiRapor {
  html: string;
  dosyaAdi: string;
  kaynakAnahtari: string;
  kaynakSha256: string;
  erisimTarihi: string;
  bayt: number;
}

/** A report of the former panel; none when hardly any text is in it. */
export function eskiRaporKaydi({ html, dosyaAdi, kaynakAnahtari, ...dosya }: EskiRapor): MevzuatKaydi | null {
  const metin = htmlToText(html);
  if (metin.length < SHORTEST_REPORT) return null;
  // Read from the raw HTML, up to the first closing tag and across line breaks. A missing or blank
  // title gives an empty string, which the file name then replaces.
  const ad = inlineText(/<title\b[^>]*>([\s\S]*?)<\/title\s*>/i.exec(html)?.[1] ?? '') || dosyaAdi;
  return {
    belge: {
      tur: 'eski_rapor',
      numara: null,
      kaynakAnahtari,
      kaynakTuru: 'eski-panel',
      ad,
      kurum: null,
      yayimTarihi: null,
      resmiGazeteTarihi: null,
      resmiGazeteSayisi: null,
      resmiUrl: null,
    },
    surum: {
      ...dosya,
      sha256: digestOfPiece(ad, metin),
      kaynakBicimi: 'html',
      kaynakUrl: null,
      ad,
      ustBilgi: null,
      note: `Eski panel dosyası: ${dosyaAdi}`,
    },
    maddeler: [tekMadde(ad, metin)],
  };
}
