// What the open findings add to a screen's summary strip.
import type { KritikMadde, OzetDikkati, OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { Bulgu, BulguOzeti } from '#shared/contracts/denetim/bulgu.ts';
import type { SirketSagligi } from '#shared/contracts/kaynak/veri-sagligi.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { TEMEL_TUTARLILIK_KONTROLLERI } from '#shared/rapor/degerlendirme/consistency.ts';
import { findingPlace, kaynagaGit } from './source-screen.ts';

/**
 * Findings beyond this number are not dropped: they go into the count `fazla`.
 */
const KRITIK_KUTU_SINIRI = 3;
const DESK = { rota: '/uyum/risk-masasi' };
/**
 * Captures a Turkish amount after the word "fark": from "fark -1.234,56 ₺" it takes "-1.234,56 ₺".
 * The thousands need their dots; "1234,56 ₺" doesn't match. Both the hyphen and the true minus
 * sign are accepted.
 */
const AMOUNT = /fark\s+([−-]?\d{1,3}(?:\.\d{3})*,\d{2}\s*₺)/;
/**
 * Matches the opening sentence of a title up to the amount and its full stop, so that cutting it
 * leaves only the advice after it. A title without such an amount stays whole.
 */
const IMBALANCE = new RegExp(
  `^(?:Bilanço denk değil|Mizan bakiyeleri denk değil):.*?${AMOUNT.source}\\.\\s*`,
);

/**
 * Both can be set at once: a read that fails after an earlier success keeps its old data beside
 * the error.
 */
interface Read<Data> {
  data: Data | undefined;
  error: Error | null;
}

type OkumaSonucu = { durum: 'tamam' | 'bekliyor' | 'yetkisiz' } | { durum: 'okunamadi'; neden: string };

/** A failure goes before a refusal, a refusal before loading. */
export function okumaDurumu(reads: readonly Read<unknown>[]): OkumaSonucu {
  const errors = reads.flatMap(({ error }) => error ?? []);
  // Any error but YETKI_YOK is a failure. The whole list is searched, so a failure counts wherever
  // it stands.
  const failure = errors.find((error) => !(error instanceof ZvError && error.code === 'YETKI_YOK'));
  if (failure) return { durum: 'okunamadi', neden: failure.message.trim() || 'neden bildirilmedi' };
  // Only refusals are left at this point.
  if (errors.length) return { durum: 'yetkisiz' };
  return { durum: reads.every(({ data }) => data !== undefined) ? 'tamam' : 'bekliyor' };
}

/**
 * Cuts the prefix, so 'data_quality_checks:BILANCO_DENKLIGI' is looked up as 'BILANCO_DENKLIGI'.
 * The result is undefined for a finding that is no basic check.
 */
const basicCheckOf = ({ sourceRef }: Bulgu) =>
  TEMEL_TUTARLILIK_KONTROLLERI.get(sourceRef?.replace('data_quality_checks:', '') ?? '');

/**
 * Turns a finding into an item of the critical box. The difference is searched in title and
 * description together and is null if neither names one. The reason falls back to the action, then
 * to a fixed text, so it is never empty.
 */
export function bulgudanTutarsizlik(finding: Bulgu, kapsam: string): KritikMadde {
  const { title, description, action, kaynakEtiketi } = finding;
  const check = basicCheckOf(finding);
  const { ad } = kaynagaGit(finding);
  // The title adds to the reason only for a basic check, whose heading comes from the check.
  // Elsewhere the title is itself the heading and would be said twice.
  const neden = [check && title.replace(IMBALANCE, ''), description.trim()].filter(Boolean).join(' ');
  return {
    baslik: check?.baslik ?? title,
    fark: AMOUNT.exec(`${title} ${description}`)?.[1] ?? null,
    neden:
      neden || action.trim() || 'Nedeni bulgu kaydında yazılı değil; kaynağa giderek kayıtları inceleyin.',
    yer: { etiket: [ad, kaynakEtiketi].filter(Boolean).join(' · '), ...findingPlace(finding) },
    ...(kapsam && { kapsam }),
  };
}

type Page = Read<{ items: readonly Bulgu[]; total: number }>;

/**
 * An undefined `periodId` means that findings of all periods are taken.
 */
interface Queries {
  companyId: string | undefined;
  periodId: string | undefined;
  tumSirketler: boolean;
  matris: Pick<Read<{ sirketler: readonly SirketSagligi[] }>, 'data'>;
  ozet: Read<BulguOzeti>;
  kritikListe: Page;
  kaliteListe: Page;
}

/** Whether the period has an analysis, and one of its current trial balance. */
const analizDurumu = ({ companyId, periodId, matris }: Queries) =>
  matris.data?.sirketler
    .find((company) => company.companyId === companyId)
    ?.donemler.find((period) => period.periodId === periodId)?.hucreler.analiz?.durum;

/**
 * Brings the separate reads together into one value, which the functions below use without looking
 * at the queries again. It can be called while reads are still under way: what is missing counts
 * as empty or as waiting.
 */
export function baglamVerisiOlustur(queries: Queries) {
  const { periodId, tumSirketler, ozet, kritikListe, kaliteListe } = queries;
  const listed = [kritikListe, kaliteListe].flatMap(({ data }) => data?.items ?? []);
  // The map keeps one entry for each id, in the order of first appearance, so the critical list
  // leads. A finding stays if it is critical or a basic check, and if it belongs to the chosen
  // period or to none.
  const candidates = [...new Map(listed.map((finding) => [finding.id, finding])).values()]
    .filter((finding) => finding.severity === 'kritik' || basicCheckOf(finding))
    .filter((finding) => !periodId || !finding.periodId || finding.periodId === periodId);
  const tutarsizliklar = candidates
    .slice(0, KRITIK_KUTU_SINIRI)
    .map((finding) =>
      bulgudanTutarsizlik(
        finding,
        [tumSirketler && finding.companyName, finding.periodLabel].filter(Boolean).join(' · '),
      ),
    );
  // The total of the critical ones counts those of the other list too.
  const known = new Set(listed.filter(({ severity }) => severity === 'kritik').map(({ id }) => id));
  // Critical findings that the server counts but neither list holds: a total of 7 with 5 known
  // gives 2. Until the critical list is read this is 0. It can fall below zero when the other list
  // knows more, so the sum below cuts it off there.
  const unlisted = kritikListe.data ? kritikListe.data.total - known.size : 0;
  const bulgu = okumaDurumu([ozet]);
  return {
    analiz: analizDurumu(queries),
    bulgu,
    // After a failure the earlier counts are still there.
    sayim: bulgu.durum === 'tamam' ? ozet.data?.acik : undefined,
    tutarlilik: okumaDurumu([kritikListe, kaliteListe]),
    tutarsizliklar,
    fazla: candidates.length - tutarsizliklar.length + Math.max(unlisted, 0),
  };
}
export type BaglamVerisi = ReturnType<typeof baglamVerisiOlustur>;

/**
 * Gives one note for each level that has findings, the gravest first. Low and informational ones
 * share a note: 2 and 1 become "3".
 */
export function bulguMaddeleri({ kritik, yuksek, orta, dusuk, bilgi }: BulguOzeti['acik']): OzetDikkati[] {
  const levels = [
    ['kritik', kritik, 'kritik önemde'],
    ['yuksek', yuksek, 'yüksek önemde'],
    ['orta', orta, 'orta önemde'],
    ['dusuk', dusuk + bilgi, 'düşük önemde ya da bilgi niteliğinde'],
  ] as const;
  return levels
    .filter(([, count]) => count > 0)
    .map(([onem, count, words]) => ({ onem, metin: `${count} açık bulgu ${words}.`, hedef: DESK }));
}

/**
 * Tells the reader why something is missing, so that silence isn't taken for "no findings".
 * Loading gives no note. A failed consistency check isn't handled here, as kritikEkstralari
 * reports it as a warning of its own.
 */
function okumaNotlari({ bulgu, tutarlilik }: BaglamVerisi): OzetDikkati[] {
  const notes = [
    tutarlilik.durum === 'yetkisiz' && {
      metin: 'Bu hesap, yetkisi olmadığı için temel tutarlılık denetimini göremiyor.',
    },
    bulgu.durum === 'okunamadi' && {
      metin: `Açık bulgu sayıları okunamadı: ${bulgu.neden}; Risk Masası ekranından kendiniz bakabilirsiniz.`,
      hedef: DESK,
    },
    bulgu.durum === 'yetkisiz' && {
      metin:
        'Bu hesap, yetkisi olmadığı için açık bulgu sayılarını göremiyor; açık bulgu olup olmadığı söylenemez.',
    },
  ];
  return notes.flatMap((note) => (note ? { ...note, onem: 'bilgi' } : []));
}

/**
 * Looked up by the state of the analysis. Any other state, such as 'var', has no entry and gives
 * no note.
 */
const ANALIZ_NOTLARI: Readonly<Partial<Record<string, OzetDikkati>>> = {
  yok: {
    onem: 'yuksek',
    metin: 'Seçili dönemin analizi yapılmadı.',
    hedef: { rota: '/veri/belge-yukle' },
  },
  bayat: {
    onem: 'yuksek',
    metin: 'Seçili dönemin verisi son analizden sonra değişti; sonuçlar eski veriyi gösteriyor.',
    hedef: { rota: '/veri/calistirmalar' },
  },
};

/** What can't wait for the rest of the summary. */
export const kritikEkstralari = ({ tutarsizliklar, fazla, tutarlilik }: BaglamVerisi) => ({
  kritik: tutarsizliklar,
  ...(fazla > 0 && { kritikFazla: { sayi: fazla, hedef: { ...DESK, arama: { tur: 'hata' } } } }),
  ...(tutarlilik.durum === 'okunamadi' && {
    kritikUyari: `Temel tutarlılık denetimi okunamadı: ${tutarlilik.neden}; Veri Sağlığı ekranının Veri kontrolü sekmesinden bakın.`,
  }),
});

/** A route's general summary knows nothing of the period's data; on the home screen it also counts the findings. */
export function ozetiZenginlestir(
  girdi: OzetGirdisi,
  baglam: BaglamVerisi,
  { genelMi, sayimlar = false }: { genelMi: boolean; sayimlar?: boolean },
): OzetGirdisi {
  const { kritik = [], dikkat = [] } = girdi;
  const { sayim, analiz } = baglam;
  // `kritik` is taken out because the remaining extras are spread last below; left in, it would
  // overwrite the merged list.
  const { kritik: tutarsizliklar, ...ekstralar } = kritikEkstralari(baglam);
  const analizNotu = genelMi && ANALIZ_NOTLARI[analiz ?? ''];
  // The order is the one shown: the analysis first, since the other figures depend on it, then the
  // counts, then what couldn't be read.
  const notes = [
    ...(analizNotu ? [analizNotu] : []),
    ...(genelMi && sayimlar && sayim ? bulguMaddeleri(sayim) : []),
    ...okumaNotlari(baglam),
  ];
  // The summary's own entries come first, and an addition that repeats one is left out: critical
  // items are compared by heading and scope, notes by their text. Enriching a summary again with
  // the same context therefore adds nothing.
  return {
    ...girdi,
    kritik: [
      ...kritik,
      ...tutarsizliklar.filter(
        (item) => !kritik.some(({ baslik, kapsam }) => baslik === item.baslik && kapsam === item.kapsam),
      ),
    ],
    dikkat: [...dikkat, ...notes.filter((note) => !dikkat.some(({ metin }) => metin === note.metin))],
    ...ekstralar,
  };
}
