// The longest lists of invoices that a file may hold: read, saved, matched with the ledger and taken into a refund file.
import { testCore } from '#main/testing/test-core.ts';
import { testInvoices } from '#main/testing/test-invoices.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Takes two invoice lists, one of sales and one of purchases, through picking, preview, saving and
 * matching, then prepares a refund file from the same month and ledger. Each step runs under
 * watch, which keeps the shortest stretch by step name, and the result is the step whose shortest
 * stretch is the longest. The calls depend on each other: the pick yields the token that preview
 * and saving need, saving yields the id that matching needs, and the ledger batch has to exist
 * before the first match.
 */
const IMMEDIATE_MS = 100;
const INVOICES = 199_000;
const DAYS = { baslangic: '2025-01-01', bitis: '2025-01-31' };
const LISTS = [
  { kind: 'efatura_satis', hesapOneki: '120', series: 'S' },
  { kind: 'efatura_alis', hesapOneki: '320', series: 'A' },
] as const;

const HEADINGS = 'Tarih;Fatura No;VKN;Unvan;Matrah;KDV;Toplam';
/**
 * For series S and n = 10 this gives 11.01.2025;S10;1000000010;A;50;10;60. The day stays within 1
 * to 28, so each date falls inside DAYS, and the total is the base plus a tax of one fifth.
 */
const rowOf = (series: string, n: number): string =>
  `${String((n % 28) + 1).padStart(2, '0')}.01.2025;${series}${n};${1e9 + (n % 5000)};A;${n * 5};${n};${n * 6}`;

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ onDisk: true, seeded: true });
  const { owner, companyId, ledger, offer } = await testInvoices(core);
  // The two ledger lines carry the document numbers S10 and A10 and the amount 60, which is the
  // total of row 10 in each list (10 * 6).
  const muavinBatchId = ledger(DAYS.baslangic, DAYS.bitis, [
    ['2025-01-05', '120.1 A', 60, 0, 'S10'],
    ['2025-01-05', '320.1 A', 0, 60, 'A10'],
  ]);
  /** Of each step the shorter of two: a long stretch may have other reasons. */
  const shortest = new Map<string, number>();
  // Steps with the same name share one entry. Picking, previewing and saving get their two values
  // from the two lists, whereas matching has the account prefix in its name and is therefore
  // repeated in a loop.
  async function watch<Result>(step: string, work: () => Promise<Result>): Promise<Result> {
    // The measured callback hands its result out through this array. A work that resolves to
    // undefined counts as failed and throws with the name of the step.
    const results: Result[] = [];
    const stretch = await longestStretch(async () => results.push(await work()));
    shortest.set(step, Math.min(stretch, shortest.get(step) ?? Number.POSITIVE_INFINITY));
    const [result] = results;
    if (result === undefined) throw new Error(step);
    return result;
  }

  for (const { kind, hesapOneki, series } of LISTS) {
    const rows = Array.from({ length: INVOICES }, (_, n) => rowOf(series, n + 1));
    offer({ 'liste.csv': [HEADINGS, ...rows].join('\n') });
    const picked = await watch('seçilirken', () => owner.call('mutabakat.dosyaSec', { companyId }));
    if (picked.status !== 'ok' || !picked.suggestion) throw new Error('Liste tanınmadı.');
    const list = { companyId, token: picked.token, ...picked.suggestion };
    await watch('önizlenirken', () => owner.call('mutabakat.onizle', list));
    const { id } = await watch('kaydedilirken', () => owner.call('mutabakat.dosyaKaydet', { ...list, kind }));
    const match = { companyId, dosyaId: id, muavinBatchId, hesapOneki, ...DAYS };
    for (let round = 0; round < 2; round++)
      await watch(`${hesapOneki} ile eşleştirilirken`, () => owner.call('mutabakat.eslestir', match));
  }
  const refund = { companyId, tur: 'ihracat', donem: '2025-01', muavinBatchId } as const;
  for (let round = 0; round < 2; round++)
    await watch('iade dosyasına alınırken', () => owner.call('kdvIadeDosya.hazirla', refund));
  // Sorted from long to short, the first entry is the slowest step. The fallback pair stands for
  // an empty map.
  const [[step, stretch] = ['', 0]] = [...shortest].sort(([, a], [, b]) => b - a);
  return [
    {
      name: `200.000 faturalık listede en uzun duraklama (${step}), fark edilene göre`,
      ratio: stretch / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
