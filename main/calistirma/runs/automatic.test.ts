/*
 * Checks how analyses end that start without a user waiting: once per draft, never over a
 * correction, and not for somebody who may not analyse. draft() loads a balanced trial balance and
 * offers two ways in, `analyse` for the automatic analysis itself and `chain` for the path taken
 * after data was loaded. The last test replaces the derivation queue with a fake to check how its
 * results are translated.
 */
import { expect, test, vi } from 'vitest';
import { analizRuntimeOf } from '../../belge/uploads/runtime.ts';
import { type DerivationResult, feedChangesTo } from '../../runtime/data-changed.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { otomatikAnalizBaslat, otomatikAnalizSuruyor } from './automatic.ts';
import { mizanAnalizZinciri } from './chain.ts';

/** A draft of a company that has nothing but cash, and what analyses it without a user. */
async function draft(wizardId?: string) {
  const core = await testCore();
  const { database, router, yonetim } = core;
  const books = testBooks(database);
  const { companyId, id: periodId } = books.period(books.company('ADA').id, 2025);
  const owner = await core.signedIn('sahip');
  // The two sides are equal, so the draft raises no warning that would stop an analysis.
  const rows = [
    { accountCode: '100', debit: '5' },
    { accountCode: '500', credit: '5' },
  ];
  // A wizardId leaves the draft open in that wizard, which holds the automatic analysis back.
  const created = await owner.call('analizYukleme.elleGiris', { companyId, periodId, wizardId, rows });
  const runtime = analizRuntimeOf(router);
  if (!runtime) throw new Error('Analiz altyapısı yok.');
  const start = { trialBalanceId: created.id, clock: yonetim.clock };
  return {
    core,
    owner,
    books,
    runtime,
    companyId,
    periodId,
    trialBalanceId: created.id,
    analyse: () => otomatikAnalizBaslat(runtime, start),
    // Without a context there is no user, as when the program acts by itself.
    chain: (ctx?: Parameters<typeof mizanAnalizZinciri>[0]['ctx']) =>
      mizanAnalizZinciri({ ...start, router, db: database.db, ctx, user: ctx?.user }),
  };
}

test('a draft is analysed once, and not while its wizard is open', async () => {
  const open = await draft('w');
  expect(await open.analyse()).toMatchObject({
    durum: 'basarisiz',
    mesaj: expect.stringContaining('sihirbazında açık'),
  });

  const { analyse, runtime, trialBalanceId } = await draft();
  // Not awaited on purpose: the call registers itself before its first pause, so the lines below
  // find it running.
  const first = analyse();
  expect(otomatikAnalizSuruyor(runtime, trialBalanceId)).toBe(true);
  expect(await analyse()).toMatchObject({
    durum: 'zaten_guncel',
    mesaj: 'Bu mizan için analiz zaten sürüyor.',
  });
  expect(await first).toMatchObject({ durum: 'yenilendi', mesaj: 'Analiz yenilendi (2025, sürüm 1).' });
  // The second attempt finds an analysed trial balance that isn't outdated, so it makes no run and
  // has no id to give.
  expect(await analyse()).toMatchObject({ durum: 'zaten_guncel', runId: null });
  expect(otomatikAnalizSuruyor(runtime, trialBalanceId)).toBe(false);
});

test('of two analyses that run at once the slower one answers with the run of the faster', async () => {
  const { owner, trialBalanceId, companyId } = await draft();
  const start = (jobId: string) =>
    owner.call('analiz.baslat', { trialBalanceId, jobId, acceptWarnings: false });
  // Both start from the same draft before either has stored a run. The loser must return the
  // winner's run and not add a version 2.
  const [first, second] = await Promise.all([start('analiz-bir'), start('analiz-iki')]);
  expect(second.id).toBe(first.id);
  expect(await owner.call('analiz.calistirmalar', { companyId })).toHaveLength(1);
});

test('a draft that was corrected meanwhile keeps its correction and gets no run', async () => {
  const { core, analyse, owner, trialBalanceId, companyId } = await draft();
  // The correction below arrives between the reading of the draft and the storing of its run,
  // which is the moment that the version check guards.
  const running = analyse();
  await owner.call('analizYukleme.satirKaydet', { trialBalanceId, accountCode: '102', debit: '1' });
  expect(await running).toMatchObject({
    mesaj: 'Analiz yenilenemedi: Mizan analiz sürerken değişti. Mizan korundu.',
  });
  expect(await owner.call('analiz.calistirmalar', { companyId })).toEqual([]);
  // The statement sources are written ahead of the run, so a refused run has to give them up
  // again. The wait allows for a cleanup that ends after the answer.
  const left = core.database.sqlite.prepare('SELECT count(*) AS count FROM statement_line_sources');
  await vi.waitFor(() => expect(left.get()).toEqual({ count: 0 }));
  // The correction added 1 to the debit side only, 6 against 5, so the next attempt stops at the
  // data warnings.
  expect(await analyse()).toMatchObject({ mesaj: expect.stringContaining('Veri kalite uyarıları') });
});

test('whoever may not analyse brings no analysis about by loading data', async () => {
  const { core, chain, companyId } = await draft();
  const { db } = core.database;
  // Signs in a reader with the given rights and returns only the message of the chain. Each call
  // uses an id of its own.
  const refusedFor = async (fields: Parameters<typeof core.signedIn>[1]) => {
    const { user } = await core.signedIn('izleyici', fields);
    return (await chain({ db, user, hasPermission: (permission) => user.permissions.includes(permission) }))
      ?.mesaj;
  };
  expect(await refusedFor({ id: 'a', permissions: ['read'] })).toBe(
    'Analiz yenilenemedi: yetki yok; veri yükleme yetkiniz bulunmuyor. Mizan korundu.',
  );
  // This user may load data but has no module open, so the refusal moves on to the second rule.
  expect(await refusedFor({ id: 'b', permissions: ['import'], modules: [] })).toContain(
    'modülü kullanıcınız için',
  );
  // The company is closed directly in the database, after the draft exists, so that nothing but
  // its status stands in the way.
  core.database.sqlite.prepare("UPDATE companies SET status = 'kapali' WHERE id = ?").run(companyId);
  expect(await refusedFor({ id: 'c', permissions: ['import'] })).toContain(
    'dönem kapalı; ADA kapalı olduğu için',
  );
});

test('the derivation of data analyses a loaded trial balance together with all else', async () => {
  const { core, chain, periodId } = await draft();
  const { db } = core.database;
  const answers = (results: readonly Partial<DerivationResult>[], acik = true) => {
    const queue = {
      acik: true,
      olayKaydet: () => {},
      olayAl: () => {},
      async ekle() {
        // The queue is open when the work is added and may be closed by the time it answers, as
        // when the program shuts down meanwhile.
        queue.acik = acik;
        return results.map(
          (result) => ({ dugum: 'analiz', periodId, durum: 'basarili', mesaj: 'M', ...result }) as const,
        );
      },
      durdur: async () => {},
    };
    feedChangesTo(db, queue);
    return chain();
  };
  expect(await answers([{ runId: 'r' }])).toEqual({ durum: 'yenilendi', runId: 'r', mesaj: 'M' });
  expect(await answers([{ zatenGuncel: true }])).toMatchObject({ durum: 'zaten_guncel' });
  expect(await answers([{ durum: 'basarisiz' }])).toMatchObject({ durum: 'basarisiz', mesaj: 'M' });
  // A skipped node counts as nothing to do, not as a failure, and keeps its message.
  expect(await answers([{ durum: 'atlandi' }])).toMatchObject({ durum: 'zaten_guncel', mesaj: 'M' });
  expect(await answers([], false)).toMatchObject({ mesaj: expect.stringContaining('program kapanıyor') });
});
