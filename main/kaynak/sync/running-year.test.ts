import { expect, test } from 'vitest';
import { turetmeKuyruguOf } from '../../calistirma/derivation/queue/queue.ts';
import { liveSourceCore, voucherLines } from '../../testing/sql/live-source.ts';

type Amounts = Readonly<Record<string, number>>;
type Voucher = [date: string, type: string | null, amounts: Amounts];

/** Books of 2026 in the accounting program, read on a day; what follows from them is derived as in the program. */
async function office(now: string, ...vouchers: Voucher[]) {
  const live = await liveSourceCore(undefined, { now, turetme: true, seeded: true });
  const { core, owner, companyId } = live;
  await live.map();
  const rowsOf = (books: readonly Voucher[]) =>
    books.flatMap(([date, type, amounts], index) => voucherLines(date, String(index + 1), type, amounts));
  const book = (...books: Voucher[]) => live.lines().splice(0, Infinity, ...rowsOf(books));
  book(...vouchers);
  const derived = () => turetmeKuyruguOf(core.database.db)?.bosta();
  const sync = async () => {
    const synced = await live.sync(true);
    await derived();
    return synced;
  };
  const run = async () => {
    const [latest] = await owner.call('analiz.calistirmalar', { companyId });
    if (!latest) throw new Error('Analiz yok.');
    return latest;
  };
  const ratio = async (wanted: string) =>
    (await owner.call('analiz.oranlar', { runId: (await run()).id })).ratios.find(
      ({ code }) => code === wanted,
    );
  const estimates = async () =>
    Object.fromEntries(
      (await owner.call('beyanname.liste', { companyId })).map(({ kind, periodLabel, totals }) => [
        kind,
        { periodLabel, ...totals },
      ]),
    );
  const nameAccount = (code: string, name: string) => live.driver.database.tables[1]?.rows.push([code, name]);
  return { ...live, nameAccount, book, sync, run, ratio, estimates };
}

const OPENING: Voucher = ['2026-01-01', 'ACILIS', { '102': 400_000, '500': -400_000 }];

test('three months of a running year are three months, and a month that isn’t over is told', async () => {
  const sales: Voucher = ['2026-02-10', 'M', { '120': 600_000, '102': 900_000, '600': -1_500_000 }];
  const books = await office('2026-04-10T09:00:00Z', OPENING, sales, [
    '2026-03-31',
    'M',
    { '770': 1, '102': -1 },
  ]);
  await books.sync();
  expect(await books.run()).toMatchObject({ interimMonths: 3, periodEndDate: '2026-03-31' });
  expect((await books.ratio('DSO'))?.value).toMatchObject({ value: '36.5', status: 'kesin' });
  expect((await books.estimates()).gecici).toMatchObject({ periodLabel: '2026-Q1' });

  books.book(OPENING, sales, ['2026-04-08', 'M', { '770': 1, '102': -1 }]);
  await books.sync();
  expect((await books.ratio('DSO'))?.value).toMatchObject({
    status: 'tahmini',
    note: expect.stringContaining('08.04.2026 gününe kadar'),
  });
});

test('the opening entry is no movement of the month: neither withheld tax nor new VAT', async () => {
  const books = await office(
    '2026-02-01T09:00:00Z',
    ['2026-01-01', 'ACILIS', { '190': 84_000, '360.02': -30_000, '500': -54_000 }],
    ['2026-01-15', 'M', { '770': 200_000, '360.02': -40_000, '100': -160_000 }],
    ['2026-01-20', 'M', { '120': 120_000, '600': -100_000, '391': -20_000 }],
    ['2026-01-21', 'M', { '153': 50_000, '191': 10_000, '320': -60_000 }],
  );
  books.nameAccount('360.02', 'Ücretlerden kesilen gelir vergisi');
  await books.sync();
  expect(await books.estimates()).toMatchObject({
    muhtasar: { periodLabel: '2026-01', toplamMinor: 40_000_00 },
    kdv1: { periodLabel: '2026-01', odenecekMinor: 0, devredenMinor: 74_000_00 },
  });
});
