/*
 * Drives the router with small contracts made for the purpose and checks what a dispatch leaves
 * behind: the answer, the stored setting, audit rows, events and log lines. core() binds the write
 * contract, starts a session and hands out readers for the setting and the audit rows. Every test
 * but the last two starts from it and then changes the session, binds further handlers or builds a
 * Router of its own; the one on oversized requests does so too, while the closing one calls
 * assertMonthOpen directly.
 */
import { setImmediate } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { z } from 'zod';
import type { SessionUser } from '#shared/access/session-user.ts';
import { defineProcedure } from '#shared/contracts/define.ts';
import {
  GECICI_ID_ISARETI,
  GECICI_SIRKET_ID,
  GECICI_TARAMA_SINIRI,
} from '#shared/contracts/temporary-company.ts';
import { closeForWrites, reopenForWrites } from '../db/connection.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { newId } from '../db/ids.ts';
import { companies, fiscalPeriods, periodLocks } from '../db/schema/index.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import { testCore, testDatabase } from '../testing/test-core.ts';
import { assertMonthOpen } from './month-check.ts';
import { Router } from './router.ts';

/**
 * The answer is limited to five characters but the input is not, so a longer deger passes the
 * input check, is stored by the handler and fails only as output.
 */
const write = defineProcedure({
  name: 'deneme.yaz',
  description: 'Bir değer yazar.',
  input: z.object({ deger: z.string(), companyId: z.string().optional() }),
  output: z.object({ deger: z.string().max(5) }),
  permission: 'create',
  module: 'analiz',
  audit: true,
  periodExempt: 'Deneme',
});
/**
 * core() leaves this one unbound; a test that needs it binds its own handler.
 */
const read = defineProcedure({
  name: 'deneme.oku',
  description: 'Bir kimlik üretir.',
  input: z.object({ id: z.string().optional(), companyId: z.string().optional() }),
  output: z.object({ yeniId: z.string(), dosya: z.string() }),
  permission: 'public',
});

async function core() {
  const made = await testCore();
  made.router.handle(write, ({ deger }, ctx) => {
    putSetting(ctx.repo, 'deneme', deger);
    return { deger };
  });
  const { user } = await made.signedIn('yonetici');
  made.sessions.start(user);
  const auditRows = () =>
    made.database.sqlite.prepare('SELECT action, username, company_id, after_json FROM audit_log').all();
  // stored reads the database at each call; undefined means that no write has stayed.
  return { ...made, user, auditRows, stored: () => getSetting(made.database.db, 'deneme') };
}

test('a write leaves an audit row, and neither stays when the answer breaks its contract', async () => {
  const { router, sessions, user, stored, auditRows, log } = await core();
  // The call names company A, which a user without allCompanies would be refused.
  sessions.start({ ...user, allCompanies: true });
  expect(await router.dispatch('deneme.yaz', { deger: 'kısa', companyId: 'A' })).toEqual({
    ok: true,
    data: { deger: 'kısa' },
  });
  // The row keeps the names of the input's fields, not their values; companyId comes first here
  // although the call puts deger first.
  const after_json = '{"alanlar":["companyId","deger"]}';
  const rows = [{ action: 'deneme.yaz', username: 'yonetici', company_id: 'A', after_json }];
  expect(auditRows()).toEqual(rows);

  expect(await router.dispatch('deneme.yaz', { deger: 'fazla uzun' })).toMatchObject({
    error: { code: 'IC_HATA' },
  });
  // 'fazla uzun' has 10 characters against a limit of 5. The handler had already stored it, so the
  // old value and the single audit row show that the write was rolled back.
  expect([stored(), auditRows()]).toEqual(['kısa', rows]);
  expect(log).toMatchObject([{ level: 'error', message: 'Sonuç sözleşmeye uymuyor: deneme.yaz' }]);
});

// Each row lays its rights over the user and its input over a valid one, so one thing is wrong at
// a time. The module row keeps the role sahip and is refused all the same.
test.each<[string, Partial<SessionUser>, object, object]>([
  ['permission', { permissions: ['read'] }, {}, { code: 'YETKI_YOK', details: { permission: 'create' } }],
  ['module', { role: 'sahip', modules: [] }, {}, { code: 'YETKI_YOK', details: { module: 'analiz' } }],
  ['company', { allCompanies: false }, { companyId: 'A' }, { code: 'YETKI_YOK' }],
  ['input', {}, { deger: 5 }, { code: 'DOGRULAMA', details: { issues: [{ path: 'deger' }] } }],
])('a call is refused for its %s before anything is written', async (_, rights, input, error) => {
  const { router, sessions, user, stored } = await core();
  sessions.start({ ...user, ...rights });
  expect(await router.dispatch('deneme.yaz', { deger: 'x', ...input })).toMatchObject({ ok: false, error });
  expect(stored()).toBeUndefined();
});

test('without an unlocked session only public operations run', async () => {
  const { router, sessions, database } = await core();
  router.handle(read, () => ({ yeniId: newId(), dosya: database.file }));
  sessions.lock();
  expect(await router.dispatch('deneme.yaz', { deger: 'x' })).toMatchObject({
    error: { code: 'OTURUM_YOK', details: { locked: true } },
  });
  expect(await router.dispatch('deneme.oku')).toMatchObject({ ok: true });
  sessions.end('cikis');
  expect(await router.dispatch('deneme.yaz', { deger: 'x' })).toMatchObject({
    error: { code: 'OTURUM_YOK' },
  });
  expect(await router.dispatch('deneme.oku')).toMatchObject({ ok: true });
});

test('before the services stand only what the first screen asks is answered; all else waits for them', async () => {
  const { database, sessions, deps } = await core();
  // Held open by the test, so the calls can be watched while the services are still loading.
  const services = Promise.withResolvers<void>();
  const router = new Router({
    database,
    sessions,
    logger: deps.logger,
    emit: deps.emit,
    clock: () => new Date(),
    loadServices: () => services.promise,
  });
  const answered: string[] = [];
  const call = async (name: string) => {
    const { ok } = await router.dispatch(name);
    answered.push(`${name} ${ok}`);
  };
  const answer = () => ({ yeniId: newId(), dosya: database.file });
  router.handle({ ...read, name: 'ilk.oku', atStart: true }, answer);
  router.handle(read, answer);
  // sonra.oku has no handler yet when it is called. It is bound before the services resolve and
  // still succeeds, so a waiting call must look up its handler after the wait.
  const calls = [call('sonra.oku'), call('deneme.oku'), call('ilk.oku')];
  // Only the atStart call may be awaited here; the other two can't finish until services resolves
  // further down.
  await calls[2];
  expect(answered).toEqual(['ilk.oku true']);
  router.handle({ ...read, name: 'sonra.oku' }, answer);
  services.resolve();
  await Promise.all(calls);
  // Sorted because the order in which the two waiting calls finish is not what is tested.
  expect(answered.sort()).toEqual(['deneme.oku true', 'ilk.oku true', 'sonra.oku true']);
});

test('while writes are closed they are refused with the reason, and reading goes on', async () => {
  const { router, database, stored } = await core();
  router.handle(read, () => ({ yeniId: newId(), dosya: database.file }));
  closeForWrites(database, 'Sıfırlama sürüyor.');
  // The caller gets the text given to closeForWrites word for word, with the same yazmaKapali
  // detail that mapError adds.
  expect(await router.dispatch('deneme.yaz', { deger: 'x' })).toEqual({
    ok: false,
    error: { code: 'DOGRULAMA', message: 'Sıfırlama sürüyor.', details: { yazmaKapali: true } },
  });
  expect(await router.dispatch('deneme.oku')).toMatchObject({ ok: true });
  reopenForWrites(database);
  await router.dispatch('deneme.yaz', { deger: 'x' });
  expect(stored()).toBe('x');
});

test('steps and events leave in their order after the commit; a failing one holds up nothing', async () => {
  const { router, events, log, database } = await core();
  const seen: unknown[] = [];
  const step = defineProcedure({ ...write, name: 'deneme.adim' });
  router.handle(
    step,
    ({ deger }, ctx) => {
      ctx.emit('ilk', {});
      // Events and steps leave in the order in which the handler asked for them: 'ilk' is out and
      // 'ikinci' is not, so this pushes 1, and false because the commit is over.
      ctx.afterCommit(() => void seen.push(events.length, database.sqlite.isTransaction));
      // The rejection costs one log line; the event asked for after it still leaves and the call
      // still succeeds.
      ctx.afterCommit(() => Promise.reject(new Error('kopuk')));
      // Asked for before 'ikinci', yet it counts 2 events, as that one has left by the time
      // setImmediate lets it go on. The call waits for it: its values stand before the count from
      // finish.
      ctx.beforeAnswer(async () => {
        await setImmediate();
        seen.push(events.length, database.sqlite.isTransaction);
      });
      ctx.emit('ikinci', {});
      // Thrown after both events were asked for, so the second dispatch shows that a call rolled
      // back sends neither; the count stays at 3.
      if (deger === 'dur') throw new Error('geri al');
      return { deger };
    },
    {
      // An event emitted here is not held back: 'bitiş' is counted on the very next line, which
      // pushes 3.
      finish: async (_, ctx, output) => {
        ctx.emit('bitiş', {});
        seen.push(events.length);
        return output;
      },
    },
  );
  expect(await router.dispatch('deneme.adim', { deger: 'x' })).toMatchObject({ ok: true });
  expect(events.map(({ event }) => event)).toEqual(['ilk', 'ikinci', 'bitiş']);
  expect(seen).toEqual([1, false, 2, false, 3]);
  expect(log).toMatchObject([{ message: 'İşlem sonrası adım başarısız: deneme.adim' }]);

  await router.dispatch('deneme.adim', { deger: 'dur' });
  expect(events).toHaveLength(3);
});

test('a duplicate is told by its field, an unknown operation by one line in the log', async () => {
  const { router, log } = await core();
  router.handle(read, (_, { repo }) => {
    // Both companies get the code 'A', so the second save breaks the unique constraint and the
    // column is read out of SQLite's message.
    for (const name of ['Ada', 'Ova']) saveWithHistory(companies, { code: 'A', name }, repo);
    return { yeniId: '', dosya: '' };
  });
  expect(await router.dispatch('deneme.oku')).toMatchObject({
    error: {
      message:
        'Aynı bilgilerle kayıtlı başka bir kayıt var (çakışan alan: companies.code). Benzersiz alanları kontrol edin.',
      details: { uniqueTarget: 'companies.code' },
    },
  });
  expect(await router.dispatch('yok.boyle')).toMatchObject({ error: { code: 'BULUNAMADI' } });
  // The array must match in length, so this also shows that the duplicate before it left no line
  // in the log.
  expect(log).toMatchObject([{ level: 'warn', message: 'Tanımsız işlem çağrıldı: yok.boyle' }]);
  // core() has already bound this name; a second binding throws at once instead of replacing the
  // first.
  expect(() => router.handle(write, () => ({ deger: '' }))).toThrow('IPC ucu iki kez bağlandı: deneme.yaz');
});

test('calls of the temporary company run on its own database and nowhere else', async () => {
  const main = await core();
  const temporary = testDatabase();
  let closing = false;
  let running = 0;
  // Shares the database and sessions of main, but has a gecici part that gives the temporary
  // database to the signed-in user alone.
  const router = new Router({
    ...main,
    logger: main.deps.logger,
    clock: main.yonetim.clock,
    emit: () => {},
    gecici: {
      handleFor: (userId) => (userId === main.user.id ? temporary : null),
      kapaniyorMu: () => closing,
      // Counts a call in and returns the function that counts it out; running is back at 0 after
      // the answer only if the router calls that function.
      cagriBasla: () => {
        running++;
        return () => void running--;
      },
    },
  });
  router.handle(write, ({ deger }, ctx) => {
    // Stores what holds during the call: whether a new id bears the temporary mark, and how many
    // temporary calls are running. The expected 'true 1' and 'false 0' show that a call on the
    // main database is neither marked nor counted.
    putSetting(ctx.repo, 'deneme', `${newId().includes(GECICI_ID_ISARETI)} ${running}`);
    return { deger };
  });
  const input = { deger: 'x' };
  const writtenTo = ({ db }: typeof temporary) => getSetting(db, 'deneme');

  await router.dispatch('deneme.yaz', input, { gecici: true });
  expect([writtenTo(temporary), main.stored(), running]).toEqual(['true 1', undefined, 0]);
  await router.dispatch('deneme.yaz', input);
  expect(main.stored()).toBe('false 0');

  // No gecici flag is sent with this input; the companyId alone makes it a call of the temporary
  // company, as the GECICI_KAPANIYOR answer below confirms.
  const named = { ...input, companyId: GECICI_SIRKET_ID };
  expect(await router.dispatch('deneme.yaz', named)).toMatchObject({ ok: true });
  // The temporary id sits in another field while companyId names company A; such a mixture is
  // refused.
  expect(await router.dispatch('deneme.yaz', { deger: GECICI_SIRKET_ID, companyId: 'A' })).toMatchObject({
    error: { code: 'DOGRULAMA', details: { gecici: true } },
  });
  closing = true;
  expect(await router.dispatch('deneme.yaz', named)).toMatchObject({ error: { code: 'GECICI_KAPANIYOR' } });
});

test('a request that is too large to be searched for the temporary company runs on neither database', async () => {
  const { router, stored } = await core();
  // The input schema takes anything, so the refusal can't come from the shape of the request.
  const bulk = defineProcedure({ ...write, name: 'deneme.aktar', input: z.unknown(), output: z.null() });
  router.handle(bulk, (_, { repo }) => {
    putSetting(repo, 'deneme', 'x');
    return null;
  });
  // A square with this side has more cells than the limit: a limit of 100 would give a side of 11
  // and 121 cells. The rows share one array, which keeps the request cheap to build.
  const row = Array(Math.ceil(Math.sqrt(GECICI_TARAMA_SINIRI)) + 1).fill(0);
  const rows = row.map(() => row);
  expect(await router.dispatch('deneme.aktar', rows)).toMatchObject({ error: { code: 'DOGRULAMA' } });
  expect(stored()).toBeUndefined();
});

test('a closed month names its own lock first, else the closed fiscal period', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, '2026-01-15T09:00:00.000Z');
  const companyId = saveWithHistory(companies, { code: 'A', name: 'Ada' }, repo).id;
  const year = { companyId, year: 2025, interimMonths: 12, label: '2025', status: 'kapali' } as const;
  saveWithHistory(fiscalPeriods, { ...year, startDate: '2025-01-01', endDate: '2025-12-31' }, repo);
  // March now lies under its own lock and inside the closed year, so the message tells which of
  // the two is asked first.
  saveWithHistory(periodLocks, { companyId, month: '2025-03', closed: true }, repo);
  expect(() => assertMonthOpen(db, companyId, '2025-03-31')).toThrow(
    'Mart 2025 ayı kapatıldığı için bu kayıt değiştirilemez. Ayı yeniden açmak için ay kapanışı yetkisi gerekir.',
  );
  // April has no lock of its own, so the refusal falls to the fiscal period; a bare month is
  // accepted as well as a full date.
  expect(() => assertMonthOpen(db, companyId, '2025-04')).toThrow(
    'Nisan 2025 ayı, kapatılmış 2025 mali döneminin içinde olduğu',
  );
  // January 2026 starts after the period's endDate and has no lock, so neither check applies.
  expect(() => assertMonthOpen(db, companyId, '2026-01')).not.toThrow();
});
