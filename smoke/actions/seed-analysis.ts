/*
 * Writes legislation analyses and their cards straight through the stores, without running an
 * analysis. A finished analysis is first stored like a queued one and then updated to its end
 * state. The seeding functions write in the context that the caller hands over and open no
 * transaction themselves, while stopping an analysis makes its own context and transaction.
 */
import { withTransaction } from '#main/db/connection.ts';
import { type RepoContext, systemContext } from '#main/db/history/save.ts';
import { nowIso } from '#main/db/ids.ts';
import { guncelleMevzuatAnaliz, olusturMevzuatAnaliz } from '#main/db/stores/mevzuat/analyses.ts';
import { ekleMevzuatKartlari, type YeniMevzuatKarti } from '#main/db/stores/mevzuat/cards.ts';
import type { Scene } from '../scene/scene.ts';

/**
 * Taken from the store's own parameters, so a change of the store's input shows here as a type
 * error.
 */
type Analiz = Pick<
  Parameters<typeof olusturMevzuatAnaliz>[1],
  'kaynakTuru' | 'baslik' | 'gazeteTarihi' | 'gazeteSayisi' | 'girdiJson'
>;
/**
 * The two fields left out are filled in while seeding, since the id exists only once the analysis
 * is stored.
 */
type Kart = Omit<YeniMevzuatKarti, 'analizId' | 'sira'>;

/** Stores an analysis that waits in the queue, with the cards that it has so far. */
export function seedAnalysis(
  repo: RepoContext,
  analiz: Analiz,
  kartlar: readonly Kart[],
  turIpucu: string | null = null,
): { analizId: string; kartIdleri: string[] } {
  // One reason goes into both writes, so the analysis and its cards carry the same explanation.
  const reason = `Smoke testi: ${analiz.baslik}`;
  const { id: analizId } = olusturMevzuatAnaliz(
    repo,
    {
      ...analiz,
      kaynakUrl: null,
      erisimTarihi: repo.now,
      ayristiriciSurumu: 'gazete-analiz-1.0.0',
      programSurumu: 'smoke',
      parcalar: [{ baslik: analiz.baslik, turIpucu, url: null }],
    },
    reason,
  ).analiz;
  // The order number follows the place in the list and starts at 1: two cards get 1 and 2. Both
  // fields come after the spread, so they win over anything the card brings along.
  const rows = kartlar.map((kart, index) => ({ ...kart, analizId, sira: index + 1 }));
  return { analizId, kartIdleri: ekleMevzuatKartlari(repo, rows, reason).map(({ id }) => id) };
}

/** No queue knows a stored analysis: the next start of the program would run it. */
export function stopAnalysis({ stage }: Scene, analizId: string): void {
  const { database } = stage.core;
  withTransaction(database, () =>
    guncelleMevzuatAnaliz(
      systemContext(database.db, nowIso()),
      analizId,
      { durum: 'iptal' },
      'Smoke testi: analiz durduruldu',
    ),
  );
}

interface BitenAnaliz {
  dosyaAdi: string;
  gazeteTarihi: string;
  gazeteSayisi: string;
  /** The digest of its file consists of this letter. */
  ozet: string;
  bolumBasligi: string;
  kanun: { no: string; ad: string };
  yeniMetin: string;
  /**
   * The state of review and the user's note for the first card only; without it the card gets
   * neither field.
   */
  inceleme?: Pick<Kart, 'incelemeDurumu' | 'kullaniciNotu'>;
}

/**
 * Length of a SHA-256 digest in hexadecimal digits. The letter is repeated this often, so "a"
 * becomes 64 times "a"; a longer string than one letter would make the digest too long.
 */
const SHA256_LENGTH = 64;

/** Stores a finished analysis of a PDF: it changes article 40 of a law and leaves a second provision to a person. */
export function seedFinishedAnalysis(
  repo: RepoContext,
  { dosyaAdi, gazeteTarihi, gazeteSayisi, ozet, bolumBasligi, kanun, yeniMetin, inceleme }: BitenAnaliz,
): string {
  // What both cards share: they stand under the same section heading.
  const bolum = { bolumBasligi, bolumTuru: 'kanun', oncekiDurum: 'uygulanamaz' } as const;
  // The law is written twice on the first card, as separate columns and as this object in JSON,
  // and both come from the same input so that they agree.
  const hedef = { tur: 'kanun', ...kanun, tarih: null, rgTarihi: null, rgSayisi: null };
  const { analizId } = seedAnalysis(
    repo,
    {
      kaynakTuru: 'pdf',
      baslik: dosyaAdi,
      gazeteTarihi,
      gazeteSayisi,
      girdiJson: JSON.stringify({ kaynak: 'pdf' }),
    },
    [
      {
        ...bolum,
        tur: 'degisiklik',
        atif: 'MADDE 1',
        islem: 'degistirme',
        yeniMetin,
        hedefTur: hedef.tur,
        hedefNo: kanun.no,
        hedefAd: kanun.ad,
        hedefJson: JSON.stringify(hedef),
        konumEtiketi: 'Madde 40',
        maddeAnahtari: 'madde:40',
        kaynakMetin: `MADDE 1- ${kanun.no} sayılı Kanunun 40 ıncı maddesi değiştirilmiştir.`,
        ...inceleme,
      },
      {
        ...bolum,
        tur: 'elle',
        atif: 'MADDE 2',
        elleNedeni: 'Paragraf bilinen değişiklik kalıplarına uymadı.',
        kaynakMetin: 'MADDE 2- Bu hüküm kalıba uymayan bir düzenleme içerir.',
      },
    ],
  );
  // The counts are written by hand and must match the cards above: two in all, one of them of the
  // kind "elle". Whoever adds a card there has to change them here too.
  guncelleMevzuatAnaliz(
    repo,
    analizId,
    {
      durum: 'tamam',
      ilerleme: 100,
      asama: 'Tamamlandı',
      kartSayisi: 2,
      elleSayisi: 1,
      belgeSha256: ozet.repeat(SHA256_LENGTH),
      bitisZamani: repo.now,
    },
    'Smoke testi: analiz bitti',
  );
  return analizId;
}
