/*
 * Drives the price service from outside, through the operations a user calls and the scheduled
 * job, with a loopback web server answering for CoinGecko. Each test gets its own core and server
 * from `scene`, which saves a watchlist and sets good answers for both addresses. A test then
 * replaces an answer, moves the clock or takes the focus away, and checks the result together with
 * the list of requests that were made.
 */
import { expect, test } from 'vitest';
import { startLoopbackWeb, type WebAnswer } from '../../testing/loopback-web.ts';
import { testCore } from '../../testing/test-core.ts';

const MARKETS = '/api/v3/coins/markets';
const PRICES = '/api/v3/simple/price';

/**
 * `more` comes last, so a test can override any field, also those that have a fixed value here.
 */
const coin = (id: string, symbol: string, current_price: number | null, more = {}) => ({
  id,
  symbol,
  name: id,
  current_price,
  market_cap_rank: 1,
  price_change_percentage_24h: -1.25,
  ...more,
});
/**
 * Five entries of which three are usable: the second `bitcoin` repeats an id and `bedava` costs 0.
 * `batcat` shares its symbol with `bitcoin`, so following BTC must pick the one that stands first.
 */
const LIST = [
  coin('bitcoin', 'btc', 4012345.5),
  coin('ethereum', 'eth', 138250.25, { price_change_percentage_24h: null }),
  coin('bitcoin', 'btc', 1),
  coin('batcat', 'btc', 0.00000012),
  coin('bedava', 'bdv', 0),
];
/**
 * `ethereum` has an entry without a price, and the tiny price of `batcat` would show an exponent
 * if it were written as a plain number.
 */
const DOLLARS = { bitcoin: { usd: 95700 }, ethereum: {}, batcat: { usd: 2.9e-9 } };

/** A program with crypto prices switched on, and the price service on the loopback address. */
async function scene() {
  const web = await startLoopbackWeb();
  // An object, so that a test can change the focus after the core has been built.
  const focus = { has: true };
  const core = await testCore({ platform: { ...web.platform, isAppFocused: () => focus.has } });
  const owner = await core.signedIn('sahip');
  // The space and the small letters are deliberate: the tests expect ETH and BTC back. Nothing was
  // saved before, hence version 0, and with no snapshot yet the symbols aren't checked.
  const settings = { enabled: true, watchlist: [' eth', 'BTC'], version: 0 };
  await owner.call('kripto.updateSettings', settings);
  web.answer(MARKETS, JSON.stringify(LIST));
  web.answer(PRICES, JSON.stringify(DOLLARS));
  return { web, core, owner, focus, runJob: () => core.yonetim.scheduler.runNow('kripto.refresh') };
}

test('a refresh keeps the usable prices and shows the followed assets in their order', async () => {
  const { owner, web } = await scene();
  const { status, count, latest } = await owner.call('kripto.refresh', {});
  // Counts the history rows of the two followed assets, not the three coins in the list.
  expect({ status, count }).toEqual({ status: 'guncellendi', count: 2 });
  expect(latest).toMatchObject({ online: true, lastError: null, missingSymbols: [] });
  // ETH comes first as in the watchlist, although bitcoin leads the market list.
  expect(latest.quotes).toMatchObject([
    { coinId: 'ethereum', symbol: 'ETH', priceTry: '138250.25', priceUsd: null, change24h: null },
    { coinId: 'bitcoin', symbol: 'BTC', priceTry: '4012345.5', priceUsd: '95700', change24h: '-1.25' },
  ]);
  const { coins } = await owner.call('kripto.liste', {});
  expect(coins.map(({ coinId, priceTry, priceUsd }) => [coinId, priceTry, priceUsd])).toEqual([
    ['bitcoin', '4012345.5', '95700'],
    ['ethereum', '138250.25', null],
    ['batcat', '0.00000012', '0.0000000029'],
  ]);
  // One request to each address in this order; saving settings and reading the list cause none.
  expect(web.requests).toEqual([MARKETS, PRICES]);
});

// Each row gives a name, the address that fails, its answer, and the expected status and part of
// the message. The oversized answer is one character beyond 10 MiB, 10,485,761 in all. The
// redirect must end as `hata`, because a host outside the allowlist is no lost connection.
test.each<[string, string, WebAnswer, string, string]>([
  ['no list', MARKETS, '{}', 'hata', 'CoinGecko yanıtı okunamadı'],
  ['a list without prices', MARKETS, '[{"id":"x"}]', 'hata', 'CoinGecko yanıtı okunamadı'],
  ['a list that breaks off', MARKETS, '[{"id":"bitcoin"', 'hata', 'CoinGecko yanıtı okunamadı'],
  ['no dollar prices', PRICES, '[1]', 'hata', 'CoinGecko yanıtı okunamadı'],
  ['an error', PRICES, (_, response) => response.writeHead(500).end(), 'hata', '(yanıt 500)'],
  ['a refusal', PRICES, (_, response) => response.writeHead(429).end(), 'sinir', '15 dakika sonra'],
  ['too much', MARKETS, '['.repeat(10 * 1024 * 1024 + 1), 'hata', 'beklenenden büyük'],
  ['nothing', MARKETS, (request) => request.socket.destroy(), 'cevrimdisi', 'CoinGecko’ya ulaşılamadı'],
  [
    'another host',
    MARKETS,
    (_, response) => response.writeHead(302, { Location: 'https://baska.example/' }).end(),
    'hata',
    'izin listesinde olmadığı için',
  ],
])('after %s the last good prices stay', async (_, path, answer, status, message) => {
  const { owner, web, core } = await scene();
  // Supplies the good prices that have to survive the failure.
  await owner.call('kripto.refresh', {});
  web.answer(path, answer);
  // Five minutes on, so that the time of the prices and the time of the attempt can be told apart.
  core.setNow('2026-01-15T09:05:00.000Z');
  const refresh = await owner.call('kripto.refresh', {});
  expect(refresh).toMatchObject({ status, message: expect.stringContaining(message), count: 0 });
  expect(refresh.latest).toMatchObject({
    fetchedAt: '2026-01-15T09:00:00.000Z',
    lastAttemptAt: '2026-01-15T09:05:00.000Z',
    online: status !== 'cevrimdisi',
    lastError: refresh.message,
  });
  expect(refresh.latest.quotes).toHaveLength(2);
});

test('the scheduled refresh waits for the focus and for the end of a refusal', async () => {
  const { owner, web, core, focus, runJob } = await scene();
  focus.has = false;
  expect(await runJob()).toMatchObject({ status: 'atlandi', message: expect.stringContaining('odakta') });
  focus.has = true;
  web.answer(MARKETS, (_, response) => response.writeHead(429).end());
  // Refused at 09:00, which sets the wait to 09:15.
  await runJob();
  // One minute before the wait ends. The server answers well again by then, so only the wait can
  // hold the job back.
  core.setNow('2026-01-15T09:14:00.000Z');
  web.answer(MARKETS, JSON.stringify(LIST));
  expect(await runJob()).toMatchObject({ message: expect.stringContaining('bekletiliyor') });
  // The single request is the refused one: the runs without focus and during the wait sent
  // nothing, and a refused list isn't followed by a question for dollar prices.
  expect(web.requests).toEqual([MARKETS]);
  // A user who asks for prices gets them, and with them the waiting ends.
  expect(await owner.call('kripto.refresh', {})).toMatchObject({ status: 'guncellendi' });
  // It is still 09:14, so this run succeeds only because the good fetch cleared the wait.
  expect(await runJob()).toMatchObject({ status: 'basarili' });

  await owner.call('kripto.updateSettings', { enabled: false, watchlist: ['BTC'], version: 1 });
  // Emptied in place, so that the last check sees just the requests made after the switch went
  // off.
  web.requests.length = 0;
  expect(await owner.call('kripto.refresh', {})).toMatchObject({ status: 'ayar_kapali', count: 0 });
  expect(await runJob()).toMatchObject({ status: 'atlandi' });
  expect(web.requests).toEqual([]);
});

test('an asset that has left the list keeps no other from being followed', async () => {
  const { owner } = await scene();
  const follow = (version: number, ...watchlist: string[]) =>
    owner.call('kripto.updateSettings', { enabled: true, watchlist, version });
  // Accepted because there is no snapshot to check it against yet.
  await follow(1, 'ESKI');
  await owner.call('kripto.refresh', {});
  // ESKI is followed already and isn't checked again; only BTC is new, and it is in the list.
  expect(await follow(2, 'ESKI', 'BTC')).toMatchObject({
    missingSymbols: ['ESKI'],
    watchlist: ['ESKI', 'BTC'],
  });
});

test('only listed assets can be followed, and old prices go with the next good fetch', async () => {
  const { owner, core, web } = await scene();
  // Needed first: without a snapshot YOK would be accepted.
  await owner.call('kripto.refresh', {});
  const change = { enabled: true, watchlist: ['BTC', 'YOK'], version: 1 };
  await expect(owner.call('kripto.updateSettings', change)).rejects.toMatchObject({
    message: 'YOK CoinGecko ilk 250 listesinde yok; takip listesine yalnız listedeki varlıklar eklenebilir.',
    details: { issues: [{ path: 'watchlist' }] },
  });
  // The refused save wrote nothing, so version 1 is still the right one to name.
  const saved = await owner.call('kripto.updateSettings', {
    ...change,
    watchlist: ['BTC'],
    stripCurrency: 'USD',
  });
  expect(saved).toMatchObject({ watchlist: ['BTC'], stripCurrency: 'USD', settingsVersion: 2 });
  // Names version 1 again although the save above made it 2.
  await expect(owner.call('kripto.updateSettings', { ...change, watchlist: ['ETH'] })).rejects.toMatchObject({
    code: 'SURUM_CAKISMASI',
  });

  // 31 days after the first fetch. The limit of 30 days falls on 2026-01-16, so the rows of
  // 2026-01-15 have to go.
  core.setNow('2026-02-15T09:00:00.000Z');
  await owner.call('kripto.refresh', {});
  const { sqlite } = core.database;
  expect(sqlite.prepare('SELECT DISTINCT fetched_at AS at FROM crypto_rates').all()).toMatchObject([
    { at: '2026-02-15T09:00:00.000Z' },
  ]);

  // A followed asset that has left the list keeps nobody from switching the prices off.
  web.answer(MARKETS, JSON.stringify([coin('ethereum', 'eth', 138250)]));
  // From here the snapshot holds ethereum alone, and BTC is followed without being listed.
  await owner.call('kripto.refresh', {});
  const off = { enabled: false, watchlist: ['BTC'], version: 2 };
  expect(await owner.call('kripto.updateSettings', off)).toMatchObject({ enabled: false });
});
