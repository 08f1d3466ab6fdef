// Uploading the longest ledger that is taken: the window must not stand still meanwhile.

import { testCore } from '#main/testing/test-core.ts';
import { importLedger } from '#main/testing/test-customers.ts';
import { pickLines } from '#main/testing/test-picked-file.ts';
import { longestStretch } from './parts/longest-stretch.ts';
import type { Measurement } from './run.ts';

/**
 * Uploads and imports a ledger of 199,000 rows into a company that already has a smaller one, and
 * measures the longest stretch for both calls together. The smaller import comes first, so the
 * measured one does not bear the cost of code that runs for the first time. The upload returns a
 * file id and a suggestion for the columns, and the import needs both.
 */
const IMMEDIATE_MS = 100;
const WARM_UP = 20_000;
/** One sheet holds no more. */
const ROWS = 199_000;

/**
 * Odd rows are debits and even ones credits, the other amount staying empty: row 3 ends in 3,25;
 * and row 4 in ;4,25. The remainders spread the rows over 3,000 customers.
 */
const ledgerOf = (rows: number): string[] => [
  'Tarih;Evrak No;Hesap Kodu;Cari Kodu;Cari Unvanı;Borç;Alacak',
  ...Array.from({ length: rows }, (_, n) => {
    // Row 13 gets 14.02.2025. Days stop at 28, so the date exists in February too.
    const day = `${String(1 + (n % 28)).padStart(2, '0')}.${String(1 + (n % 12)).padStart(2, '0')}.2025`;
    return `${day};F-${n};120.${n % 3000};C${n % 3000};Müşteri ${n % 3000};${n % 2 ? `${n},25;` : `;${n},25`}`;
  }),
];

export default async function measure(): Promise<Measurement[]> {
  const core = await testCore({ onDisk: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  await importLedger(core, companyId, ledgerOf(WARM_UP));

  // The text is built and offered before the clock starts, so making it does not count as a
  // stretch.
  pickLines(core, ledgerOf(ROWS), 'muavin.csv');
  const place = { companyId, kind: 'muavin' } as const;
  const stretch = await longestStretch(async () => {
    const upload = await core.request('musteri.ledgerUpload', place);
    if (upload.status !== 'ok' || !upload.suggestion) throw new Error('Muavinin başlıkları tanınmadı.');
    await core.request('musteri.ledgerImport', {
      ...place,
      fileId: upload.fileId,
      currency: 'TRY',
      ...upload.suggestion,
    });
  });
  return [
    {
      name: 'en uzun muavin yüklenirken en uzun duraklama, fark edilene göre',
      ratio: stretch / IMMEDIATE_MS,
      goal: 1,
    },
  ];
}
