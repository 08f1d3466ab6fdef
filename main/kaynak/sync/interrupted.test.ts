/*
 * Stops a sync half-way, or lets two overlap, and checks that users see either the old books or
 * the finished new ones. What they see is read through the handlers, while the row counts come
 * straight from the tables, so lines that are stored but not yet shown are noticed too. The tests
 * depend on timing: one polls the database until writing has begun, the other holds a query back
 * with promises.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { QUERY_IDS } from '#shared/kaynak/sql/task.ts';
import { jobId, liveSourceCore } from '../../testing/sql/live-source.ts';
import { TEST_TIME } from '../../testing/test-core.ts';

type Live = Awaited<ReturnType<typeof liveSourceCore>>;

/**
 * Enough lines that writing them leaves gaps in which the test can look and step in.
 */
const MANY_LINES = 5000;
/**
 * journal_lines must stay first: the polling below watches index 0.
 */
const ROWS = ['journal_lines', 'journal_marks', 'ledger_entries'];

const rowCounts = ({ core }: Live) =>
  ROWS.map((table) => core.database.sqlite.prepare(`SELECT count(*) n FROM ${table}`).get()?.n);

const seen = async ({ owner, companyId, periodId }: Live) => ({
  journal: await owner.call('yevmiye.ozet', { companyId, periodId }),
  lines: await owner.call('yevmiye.satirlar', { companyId, periodId, sayfa: 1, boyut: 50 }),
  ledgers: await owner.call('musteri.ledgerBatchList', { companyId, includeArchived: true }),
});

test.each<[how: string, stop: (live: Live) => Promise<unknown>, message: string]>([
  ['is cancelled', ({ owner }) => owner.call('kaynakIs.iptal', { jobId }), 'iptal edildi'],
  [
    'is refused at its end',
    async ({ owner, source }) => {
      // Asks for the current version only now, after the syncs, because archiving is sent with it.
      const { id, version } = await source();
      return owner.call('kaynak.arsivle', { id, version, reason: 'Deneme' });
    },
    'arşiv',
  ],
])('a sync that %s half-way shows nobody its lines and leaves none', async (_how, stop, message) => {
  const live = await liveSourceCore();
  await live.map();
  await live.sync();
  const [before, rows] = [await seen(live), rowCounts(live)];

  // The two amounts alternate between 0 and 1, so over 5000 lines each column adds up to 2500 and
  // the books balance.
  for (let n = 0; n < MANY_LINES; n++)
    live.lines().push(['2026-04-01', `${n}`, n % 2 ? '100.01' : '600', n % 2, (n + 1) % 2, 'MAHSUP', '01']);
  // Turned into its message at once, so that a rejection during the polling is not left unhandled.
  const sync = live.sync().catch((error: Error) => error.message);
  // setImmediate gives undefined and lets the sync go on for a turn. If the sync ends first, its
  // result or message is truthy and the test fails instead of polling for ever.
  while (rowCounts(live)[0] === rows[0])
    if (await Promise.race([setImmediate(), sync])) throw new Error('Senkron beklenmeden bitti.');
  expect(await seen(live)).toEqual(before);
  await stop(live);
  expect(await sync).toContain(message);
  expect(await seen(live)).toEqual(before);
  // The clearing away may end a little after the sync has answered, hence the wait.
  await vi.waitFor(() => expect(rowCounts(live)).toEqual(rows));
});

test('of two syncs at the same time the one that began later stands, whichever ends last', async () => {
  const live = await liveSourceCore();
  const { core, driver, lines, owner, periodId, sourceId } = live;
  await live.map();
  const [reached, goOn] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  let asked = 0;
  driver.beforeQuery = async (id) => {
    // Holds only the second fingerprint query, which belongs to the slow sync because the other
    // starts after it; later ones pass freely.
    if (id !== QUERY_IDS.fingerprint || ++asked !== 2) return;
    reached.resolve();
    await goOn.promise;
  };
  const slow = owner.call('kaynak.senkron', { sourceId, periodId, force: true, jobId: 'slow' });
  await reached.promise;
  // Moves the clock on by a minute, so that the second sync counts as the later one.
  core.setNow(new Date(Date.parse(TEST_TIME) + 60_000).toISOString());
  lines().push(
    ['2026-04-01', '9', '100.01', 7, 0, 'MAHSUP', '01'],
    ['2026-04-01', '9', '600', 0, 7, 'MAHSUP', '01'],
  );
  await live.sync();
  const before = await seen(live);
  goOn.resolve();
  // Though it ends last, the slow sync writes nothing and says that a later one stands.
  expect(await slow).toMatchObject({
    unchanged: true,
    sync: { message: expect.stringContaining('daha sonra') },
  });
  expect(await seen(live)).toEqual(before);
});
