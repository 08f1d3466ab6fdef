/*
 * Gathers a month's Gazette analyses into one bulletin with its card counts, and shapes that
 * bulletin for the preview screen. bultenKur reads the analyses, counts their cards, drops
 * repeated readings of the same text and then adds up the totals. Analyses that failed as a whole
 * are listed apart and enter none of the counts.
 */
import { monthSchema } from '#shared/contracts/fields.ts';
import type { BultenOnizlemesi } from '#shared/contracts/mevzuat/bulten.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { KatmanDurumu } from '#shared/mevzuat/aciklama/katman.ts';
import { type BultenSayilari, bultenEpostaMetni } from '#shared/mevzuat/bulten/eposta.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import {
  listMevzuatBultenAnalizleri,
  listMevzuatOkunamayanOgeler,
} from '../../db/stores/mevzuat/analyses.ts';
import { mevzuatKartSayilari } from '../../db/stores/mevzuat/cards.ts';
import { okunamayanBasliklar } from '../analiz/finish.ts';

type BultenAnalizi = ReturnType<typeof listMevzuatBultenAnalizleri>[number] & {
  kartSayilari: ReturnType<typeof mevzuatKartSayilari>;
  /** The headings whose changes are missing. */
  okunamayanlar: string[];
};

export interface Bulten {
  ay: string;
  etiket: string;
  analizler: BultenAnalizi[];
  /** Headings of analyses that failed as a whole: what they changed stands nowhere in the bulletin. */
  okunamayanlar: string[];
  sayilar: BultenSayilari;
}

/** A text that was analysed again stands in the bulletin once: as it was reviewed, or else as it was read last. */
function herMetinBirKez(analyses: readonly BultenAnalizi[]): BultenAnalizi[] {
  // Cards that are no longer new: 5 cards with 2 new ones make 3.
  const reviewed = ({ kartSayilari }: BultenAnalizi) => kartSayilari.toplam - kartSayilari.yeni;
  const shown = new Map<string, BultenAnalizi>();
  for (const analysis of analyses) {
    // The same text on the same day shares a key. Without a hash the analysis id takes its place,
    // so such an analysis is never merged with another.
    const key = `${analysis.bultenTarihi}:${analysis.belgeSha256 ?? analysis.analizId}`;
    const other = shown.get(key);
    // Without cards it only repeated the other's.
    const isWhole = analysis.kartSayilari.toplam > 0 && reviewed(analysis) >= (other ? reviewed(other) : 0);
    // An equal count lets the later one in the list win. With 3 reviewed cards against 0 the
    // earlier stays; with 0 against 0 the later replaces it, provided it has cards.
    if (!other || isWhole) shown.set(key, analysis);
  }
  // Filtering the input keeps its order; the map would keep the place of the first reading, even
  // where a later one replaced it.
  return analyses.filter((analysis) => [...shown.values()].includes(analysis));
}

/** What a month's issues of the Gazette brought. The cards are counted here, and read only where they are printed. */
export function bultenKur(db: Db, ay: string): Bulten {
  // Checked first, because the month is pasted into the date range below. A value such as 2026-13
  // stops here.
  if (!monthSchema.safeParse(ay).success)
    throw new ZvError('DOGRULAMA', 'Ay YYYY-AA biçiminde seçilmelidir (örn. 2026-09).');
  // Cards are counted before repeats are dropped, since the choice between two readings depends on
  // those counts.
  const analizler = herMetinBirKez(
    listMevzuatBultenAnalizleri(db, `${ay}-01`, monthEnd(ay)).map((analysis) => ({
      ...analysis,
      kartSayilari: mevzuatKartSayilari(db, analysis.analizId),
      okunamayanlar: okunamayanBasliklar(analysis.uyariJson),
    })),
  );
  // Sums one count over the analyses that were kept, so a text that was read twice is not counted
  // twice.
  const total = (count: keyof BultenAnalizi['kartSayilari']) =>
    analizler.reduce((sum, { kartSayilari }) => sum + kartSayilari[count], 0);
  return {
    ay,
    etiket: formatMonth(ay),
    analizler,
    okunamayanlar: listMevzuatOkunamayanOgeler(db, `${ay}-01`, monthEnd(ay)).map(
      ({ bultenTarihi, baslik }) => `${formatDateTR(bultenTarihi)}: ${baslik}`,
    ),
    sayilar: {
      gazete: analizler.length,
      kart: total('toplam'),
      elle: total('elle'),
      yeni: total('yeni'),
      incelendi: total('incelendi'),
      notAlindi: total('notAlindi'),
      ilgisiz: total('ilgisiz'),
      gorev: total('gorev'),
    },
  };
}

/**
 * The card and manual counts of an issue come from its stored analysis row, while its new count
 * and the month's totals come from counting the cards. A month without analyses still gives a full
 * answer, with bos set and a message that says where issues are analysed.
 */
export function bultenOnizleDto(db: Db, ay: string, yz: KatmanDurumu): BultenOnizlemesi {
  const bulten = bultenKur(db, ay);
  const { etiket, analizler, sayilar } = bulten;
  return {
    ay,
    etiket,
    sayilar,
    yz,
    bos: !analizler.length,
    analizler: analizler.map(({ analizId, baslik, bultenTarihi, gazeteSayisi, kartSayilari, ...stored }) => ({
      analizId,
      baslik,
      tarih: bultenTarihi,
      sayi: gazeteSayisi,
      kartSayisi: stored.kartSayisi,
      elleSayisi: stored.elleSayisi,
      yeniSayisi: kartSayilari.yeni,
    })),
    eposta: bultenEpostaMetni(bulten),
    ileti: analizler.length
      ? `${etiket} bülteni ${sayilar.gazete} gazete analizinden ve ${sayilar.kart} karttan derlendi.`
      : `${etiket} ayında tamamlanmış Resmî Gazete analizi yok. Bülten, Bugün ve Gazete Analizi ekranlarında incelenen sayılardan derlenir.`,
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}
