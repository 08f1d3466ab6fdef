/*
 * Tests the evaluation call through the router with signed-in users: who gets an answer, who is
 * told why there is none, and who is refused. The test reports and providers are registered once
 * at module level and shared by the tests, while each test makes its own core.
 */
import { expect, test } from 'vitest';
import { GECICI_SIRKET_ID } from '#shared/contracts/temporary-company.ts';
import { figure } from '#shared/money/figure.ts';
import { COMPANY_PARAM, YORUM_PARAM } from '#shared/rapor/params.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';
import { testReport, testSummary } from '../../testing/test-reports.ts';
import { offerReports } from '../definitions/registry.ts';
import { registerOzetSaglayici } from './providers.ts';

// 'yalin' has no provider on purpose, so it stands for a report that exists but can't be
// evaluated. 'bozuk' takes a date, which lets a bad parameter fail before its provider is reached.
offerReports(
  testReport({ code: 'stok', requires: ['history'], params: [COMPANY_PARAM, YORUM_PARAM] }),
  testReport({ code: 'yalin' }),
  testReport({ code: 'bozuk', params: [{ key: 'gun', label: 'Gün', type: 'tarih' }] }),
);
registerOzetSaglayici('stok', () =>
  testSummary({
    puan: figure('72.5', []),
    dikkat: [{ oncelik: 'orta', metin: 'Yavaş', etki: figure('10.25', []), zorunlu: false }],
    yol: [{ adim: 'Sayın', hedef: { rota: '/stok', parametreler: { q: '153' } } }],
  }),
);
registerOzetSaglayici('bozuk', () => {
  throw new TypeError('x is not a function');
});

test('who may see the screen gets its evaluation, without the right to take reports away', async () => {
  const core = await testCore();
  const sirket = testBooks(core.database).company('ADA').id;
  // These two permissions are enough: 'read' for the call and 'history' because 'stok' requires
  // it. No right to export is given.
  const reader = await core.signedIn('finans', { permissions: ['read', 'history'], companyIds: [sirket] });
  const { degerlendirme, ...state } = await reader.call('degerlendirme.getir', {
    code: 'stok',
    params: { sirket },
  });
  expect(state).toEqual({ available: true, reason: null });
  expect(degerlendirme).toMatchObject({
    puan: { value: '72.5' },
    yol: [{ hedef: { parametreler: { q: '153' } } }],
  });
  // toEqual refuses extra keys with a value, so this also holds that zorunlu, set to false by the
  // provider, isn't sent to the screen.
  expect(degerlendirme?.dikkat).toEqual([
    { oncelik: 'orta', metin: 'Yavaş', etki: expect.objectContaining({ value: '10.25' }) },
  ]);

  // With yorumlar set to 'hayir' the same provider runs, but the comment gate empties the steps
  // and marks the summary as closed.
  const silent = await reader.call('degerlendirme.getir', {
    code: 'stok',
    params: { sirket, yorumlar: 'hayir' },
  });
  expect(silent.degerlendirme).toMatchObject({ yorumKapali: true, yol: [] });
});

test('a user of few companies gets the evaluation of the temporary company', async () => {
  const core = await testCore();
  const clerk = await core.signedIn('yonetici', { allCompanies: false });
  await clerk.call('gecici.ac', {});
  const answer = await clerk.call('degerlendirme.getir', {
    code: 'stok',
    params: { sirket: GECICI_SIRKET_ID },
  });
  expect(answer.available).toBe(true);
});

// The call itself must reject here. An answer with available: false would not pass, since a
// missing right to the company is thrown on and not turned into a reason.
test('a company of others is refused, also by a report that forgets to ask', async () => {
  const core = await testCore();
  const sirket = testBooks(core.database).company('ADA').id;
  const stranger = await core.signedIn('yonetici', { allCompanies: false });
  await expect(
    stranger.call('degerlendirme.getir', { code: 'stok', params: { sirket } }),
  ).rejects.toMatchObject({
    code: 'YETKI_YOK',
  });
});

test.each([
  ['yok', {}, 'sahip', {}, 'Bu ekran için genel değerlendirme tanımlı değil.'],
  ['yalin', {}, 'sahip', {}, 'Bu ekran için genel değerlendirme tanımlı değil.'],
  [
    'stok',
    {},
    'sahip',
    { modules: ['yonetim'] },
    'Bu değerlendirme için ilgili modülün açık olması gerekir.',
  ],
  ['stok', {}, 'finans', { permissions: ['read'] }, 'Bu değerlendirmeyi görmek için gereken yetkiniz yok.'],
  ['bozuk', { gun: '@bugun' }, 'sahip', {}, 'Gün geçerli bir tarih olmalıdır.'],
] as const)('%s with %j is unavailable for %s %j', async (code, params, role, rights, reason) => {
  const user = await (await testCore()).signedIn(role, rights);
  expect(await user.call('degerlendirme.getir', { code, params })).toEqual({
    available: false,
    reason,
    degerlendirme: null,
  });
});

test('a fault of the program goes to the log, not to the screen', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  // Without parameters 'bozuk' gets as far as its provider, whose TypeError is the fault looked
  // for in the log.
  const { reason } = await owner.call('degerlendirme.getir', { code: 'bozuk' });
  expect(reason).toBe('Genel değerlendirme hazırlanamadı; ayrıntı günlük dosyasına yazıldı.');
  expect(core.log.at(-1)?.message).toBe('Genel değerlendirme: TypeError: x is not a function');
});
