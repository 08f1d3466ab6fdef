/*
 * Runs the exchange rate handlers and the `fx.daily` job against a local web server that plays the
 * central bank. Each test gets its own core, whose clock stands on 15 January 2026 unless `setNow`
 * moves it. The answers are set by path before the call that needs them, and `web.requests` and
 * `core.events` then show what was asked and announced.
 */
import { expect, test } from 'vitest';
import { fxRatesTrace, latestFxRates } from '../db/stores/kur/fx-rates.ts';
import { startLoopbackWeb, type WebAnswer } from '../testing/loopback-web.ts';
import { testCore } from '../testing/test-core.ts';

const CURRENT = '/kurlar/today.xml';

/**
 * One bulletin yields two rows, USD and SAR, which is what the counts below rest on. SAR has only
 * a banknote rate, so it's stored but has no rate for foreign exchange.
 */
const bulletin = (day: string, usd: string) =>
  `<Tarih_Date Tarih="${day}" Bulten_No="2026/9"><Currency CurrencyCode="USD"><Unit>1</Unit><ForexBuying>41</ForexBuying><ForexSelling>${usd}</ForexSelling></Currency><Currency CurrencyCode="SAR"><Unit>1</Unit><BanknoteBuying>11</BanknoteBuying></Currency></Tarih_Date>`;

test('a refresh stores the newest bulletin and the one before it, once', async () => {
  const web = await startLoopbackWeb();
  const core = await testCore({ platform: web.platform });
  const user = await core.signedIn('izleyici');
  web.answer(CURRENT, bulletin('15.01.2026', '41.9277'));
  // Yesterday was a holiday.
  web.answer('/kurlar/202601/13012026.xml', bulletin('13.01.2026', '41.5'));

  // The count of 4 is two bulletins of two currencies each, those of the 15th and the 13th.
  expect(await user.call('kur.refresh', {})).toMatchObject({
    status: 'guncellendi',
    rateDate: '2026-01-15',
    count: 4,
    message: 'TCMB kurları güncellendi (15.01.2026 tarihli bülten).',
    latest: { rateDate: '2026-01-15', stale: false, online: true, rates: [{ forexSelling: '41.9277' }] },
  });
  // Only the two rows of the newest bulletin are counted this time.
  expect(await user.call('kur.refresh', {})).toMatchObject({ count: 2 });
  const archived = ['/kurlar/202601/14012026.xml', '/kurlar/202601/13012026.xml'];
  // The 14th has no bulletin and is asked for in both refreshes. The 13th is asked for once, since
  // its rows are stored by then.
  expect(web.requests).toEqual([CURRENT, ...archived, CURRENT, archived[0]]);
  // One event for each refresh, also for the second one, which brought the same date.
  expect(core.events).toMatchObject(
    Array(2).fill({ event: 'fx.updated', payload: { rateDate: '2026-01-15' } }),
  );
  // The newest USD row up to the 14th is that of the 13th; the holiday gets no row of its own.
  expect(await user.call('kur.list', { currency: 'USD', to: '2026-01-14' })).toMatchObject([
    { rateDate: '2026-01-13', forexSelling: '41.5', source: 'TCMB' },
  ]);
  // SAR is stored but left out here, because `latestAll` drops currencies with neither a buying
  // nor a selling rate for foreign exchange.
  const { rates } = await user.call('kur.latestAll', {});
  expect(rates).toMatchObject([{ currency: 'USD', name: 'ABD doları' }]);

  // A Monday. The stored rates are from Thursday the 15th, so Friday's bulletin is lacking and
  // they count as stale.
  core.setNow('2026-01-19T09:00:00.000Z');
  expect(await user.call('kur.latest', {})).toMatchObject({ rateDate: '2026-01-15', stale: true });
  // A rate that is typed for one currency makes the others no newer.
  const owner = await core.signedIn('sahip');
  const euro = { rateDate: '2026-01-19', currency: 'EUR', forexSelling: '50' };
  await owner.call('kur.manualEntry', euro);
  // The date follows the typed euro rate while `stale` stays true, so the two must not be derived
  // from each other.
  expect(await owner.call('kur.latest', {})).toMatchObject({ rateDate: euro.rateDate, stale: true });
});

// Each row gives the test's name, the server's answer, and the expected status and message. An
// answer that arrives but can't be used is `hata`; a connection that breaks off is `cevrimdisi`.
// The oversized body has 10,485,761 bytes, one more than 10 MiB.
test.each<[string, WebAnswer, string, string]>([
  [
    'answers with an error',
    (_, response) => response.writeHead(503).end(),
    'hata',
    'TCMB yanıtı alınamadı (yanıt 503); son kayıtlı kurlar kullanılıyor.',
  ],
  ['sends something else', '<html></html>', 'hata', 'TCMB kur bülteninin tarihi okunamadı.'],
  [
    'sends too much',
    'a'.repeat(10 * 1024 * 1024 + 1),
    'hata',
    'Yanıt beklenenden büyük olduğu için kullanılmadı.',
  ],
  [
    'leads elsewhere',
    (_, response) => response.writeHead(302, { Location: 'https://baska.example/' }).end(),
    'hata',
    'Bu adrese bağlantı izin listesinde olmadığı için yapılmadı: https://baska.example/',
  ],
  [
    'breaks off',
    (_, response) => response.write(bulletin('15.01.2026', '42'), () => response.destroy()),
    'cevrimdisi',
    'TCMB’ye ulaşılamadı; son kayıtlı kurlar kullanılıyor.',
  ],
])('when the central bank %s, the rates stay as they are', async (_, answer, status, message) => {
  const web = await startLoopbackWeb();
  const core = await testCore({ platform: web.platform });
  const user = await core.signedIn('izleyici');
  web.answer(CURRENT, answer);
  // The database starts empty, so a `rateDate` other than null would mean that something of the
  // bad answer was taken over.
  expect(await user.call('kur.refresh', {})).toMatchObject({ status, message, count: 0, rateDate: null });
  // `fx.updated` is emitted only for the status `guncellendi`.
  expect(core.events).toEqual([]);
});

test('an unreadable newest bulletin is replaced by an archived one', async () => {
  const web = await startLoopbackWeb();
  const core = await testCore({ platform: web.platform });
  const user = await core.signedIn('izleyici');
  web.answer(CURRENT, '');
  // The address of the 14th holds a bulletin dated the 13th, so the address alone doesn't tell
  // which day a bulletin belongs to.
  web.answer('/kurlar/202601/14012026.xml', bulletin('13.01.2026', '40'));
  web.answer('/kurlar/202601/13012026.xml', bulletin('13.01.2026', '41'));
  // A count of 2 is the two currencies of a single bulletin, and the date reported is the one
  // inside it.
  expect(await user.call('kur.refresh', {})).toMatchObject({
    status: 'guncellendi',
    rateDate: '2026-01-13',
    count: 2,
    message: 'TCMB’nin güncel bülteni okunamadı; 13.01.2026 tarihli bülten alındı.',
  });
});

test('the daily job asks again soon after a failure, and not at all when it is switched off', async () => {
  const web = await startLoopbackWeb();
  const core = await testCore({ platform: web.platform });
  const owner = await core.signedIn('sahip');
  const { scheduler } = core.yonetim;
  // Breaking the socket gives `cevrimdisi`, which `updateDaily` turns into a skipped run with a
  // wait of `FX_RETRY_MINUTES`.
  web.answer(CURRENT, (request) => request.socket.destroy());
  expect(await scheduler.runNow('fx.daily')).toMatchObject({ status: 'atlandi' });
  expect(scheduler.lastRun('fx.daily')?.retryMinutes).toBe(30);

  web.answer(CURRENT, bulletin('14.01.2026', '41'));
  expect(await scheduler.runNow('fx.daily')).toMatchObject({ status: 'basarili' });
  // A single event, so the failed run before it announced nothing.
  expect(core.events).toMatchObject([{ event: 'fx.updated', payload: { rateDate: '2026-01-14' } }]);

  // From this run to the next time set below is 19 hours, less than the job's interval of 24.
  // `runDue` must still start it, because `everyNewDay` makes it due on the 16th.
  core.setNow('2026-01-15T12:00:00.000Z');
  await scheduler.runNow('fx.daily');
  core.setNow('2026-01-16T07:00:00.000Z');
  web.answer(CURRENT, bulletin('15.01.2026', '42'));
  await scheduler.runDue();
  // On Friday the 16th the bulletin of the 15th is the one needed, so nothing is stale.
  expect(await owner.call('kur.latest', {})).toMatchObject({ rateDate: '2026-01-15', stale: false });

  // Emptied in place, since the server goes on adding to the same array; what it holds at the end
  // came after the switch.
  web.requests.length = 0;
  expect(await owner.call('kur.updateSettings', { autoUpdate: false })).toMatchObject({ autoUpdate: false });
  expect(await scheduler.runNow('fx.daily')).toMatchObject({
    message: 'Otomatik kur güncellemesi ayarlardan kapalı.',
  });
  expect(web.requests).toEqual([]);
});

// A core without a platform of its own has no network. The status is then `kapali`, which is kept
// apart from a failure.
test('without the network nothing is asked and nothing announced', async () => {
  const core = await testCore();
  const user = await core.signedIn('izleyici');
  expect(await user.call('kur.refresh', {})).toMatchObject({
    status: 'kapali',
    count: 0,
    latest: { rates: [], rateDate: null, stale: false, online: false },
  });
  expect(await core.yonetim.scheduler.runNow('fx.daily')).toMatchObject({ status: 'atlandi' });
  // Asking again in half an hour would change nothing, so this skip carries no wait, unlike the
  // one after a broken connection.
  expect(core.yonetim.scheduler.lastRun('fx.daily')).not.toHaveProperty('retryMinutes');
  expect(core.events).toEqual([]);
});

test('a past day gets the bulletin that held on it', async () => {
  const web = await startLoopbackWeb();
  const core = await testCore({ platform: web.platform });
  const user = await core.signedIn('izleyici');
  web.answer('/kurlar/202601/02012026.xml', bulletin('02.01.2026', '42.8'));
  // 4 January 2026 is a Sunday, so the bulletin of Friday the 2nd is the one that holds.
  expect(await user.call('kur.refresh', { date: '2026-01-04' })).toMatchObject({
    status: 'guncellendi',
    rateDate: '2026-01-02',
    message: '02.01.2026 tarihli TCMB bülteni alındı.',
  });
  // The weekend days are not tried first: the only request goes to Friday's address.
  expect(web.requests).toEqual(['/kurlar/202601/02012026.xml']);
});

test('a typed rate hides no other kind of its day, and counts in the open temporary company', async () => {
  const web = await startLoopbackWeb();
  const core = await testCore({ platform: web.platform });
  const user = await core.signedIn('sahip');
  await user.call('gecici.ac', {});
  web.answer(CURRENT, bulletin('15.01.2026', '41.9'));
  await user.call('kur.refresh', {});
  // The entry leaves out `forexBuying`, so that kind has to come from the bulletin, which has 41
  // for it.
  const entry = { rateDate: '2026-01-15', currency: 'USD', forexSelling: '42', buying: '40,5' };
  await user.call('kur.manualEntry', entry);
  const { rates } = await user.call('kur.latestAll', {});
  const typed = { forexSelling: '42', forexBuying: '41', buying: '40.5' };
  // The kinds are chosen one by one: selling is the typed 42 and buying for foreign exchange is
  // the bulletin's 41, each with its own source.
  expect(rates).toMatchObject([{ ...typed, sources: { forexSelling: 'manuel', forexBuying: 'TCMB' } }]);
  expect(await user.call('kur.latest', {})).toMatchObject({ rates: [typed] });
  // The temporary company has its own database, and the typed rate must arrive there as well. If
  // there were no area, `area &&` would give undefined and the assertion would fail.
  const area = core.deps.gecici.handleFor('sahip');
  expect(area && latestFxRates(area.db, ['USD'])).toMatchObject([{ forexSelling: '42' }]);
  // What is derived from the rates of a day is renewed there, too.
  expect(area && fxRatesTrace(area.db, '2026-01-15')?.size).toBe(3);
});

// Also covers the refused entries. Among the selling rates tried at the end, `4,2` is a proper
// number and fails only because it lies below the buying rate of 41.8, as a misplaced comma would
// make it.
test('a typed rate replaces the earlier one of its day and comes before the bulletin', async () => {
  const core = await testCore();
  const user = await core.signedIn('sahip');
  const entry = { rateDate: '2026-01-15', currency: 'USD', forexSelling: '41,9277' };
  // A decimal comma and a decimal point are both accepted, and both are stored with a point.
  const first = await user.call('kur.manualEntry', { ...entry, forexBuying: '41.85' });
  expect(first).toMatchObject({ unit: '1', forexSelling: '41.9277', forexBuying: '41.85', source: 'manuel' });
  // The point groups thousands here, so `1.042,5` becomes 1042.5. The entry has no `forexBuying`,
  // and the earlier 41.85 becomes null instead of being kept: an entry replaces the whole row.
  await user.call('kur.manualEntry', { ...entry, forexSelling: '1.042,5', unit: 100 });
  expect(await user.call('kur.list', {})).toMatchObject([{ forexSelling: '1042.5', forexBuying: null }]);
  // The latest audit record is that of the second entry, so its `before` is the first one.
  const { rows } = await user.call('denetim.list', { limit: 1 });
  const audited = await user.call('denetim.get', { id: rows[0]?.id ?? '' });
  expect(audited).toMatchObject({
    entityTable: 'fx_rates',
    entityId: expect.any(String),
    before: { forexSelling: '41.9277' },
    after: { forexSelling: '1042.5' },
  });

  // One day after the core's today; the 15th itself is still accepted above.
  await expect(user.call('kur.manualEntry', { ...entry, rateDate: '2026-01-16' })).rejects.toMatchObject({
    message: 'Gelecek tarihli kur girilemez.',
    details: { issues: [{ path: 'rateDate' }] },
  });
  // No bank sells for less than it buys.
  for (const forexSelling of ['0', '-1', '1,2,3', 'kırk', '4,2'])
    await expect(
      user.call('kur.manualEntry', { ...entry, forexSelling, forexBuying: '41,8' }),
    ).rejects.toMatchObject({
      details: { issues: [{ path: 'forexSelling' }] },
    });
});
