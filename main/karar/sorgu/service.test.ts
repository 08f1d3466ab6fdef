/*
 * Runs finance questions in Turkish through the real call path and checks records, totals, notes
 * and what is held back. Each test gets its own data from testCash, adds loans, products or
 * cheques, and asks as the owner or as a user with fewer rights. Amounts are in minor units, so
 * 110_00 is 110. Most expectations rest on the clock the fixture starts with, in January 2026; one
 * test moves it.
 */
import { expect, test } from 'vitest';
import type { ModuleId } from '#shared/access/modules.ts';
import { testCash } from '../../testing/test-cash.ts';

test('a question finds the open records of its period, first and last day included, among the user’s companies', async () => {
  const { core, owner, companyId, loan, cheque } = await testCash();
  // Two instalments lie just outside January and two on its edges. Only 110 and 230 may count,
  // which gives the 340 below; the distinct amounts would show which day slipped in.
  loan({ '2025-12-31': 7_00, '2026-01-01': 110_00, '2026-01-31': 230_00, '2026-02-01': 370_00 });
  await cheque({ direction: 'yazilan', currency: 'USD', amountMinor: 19_00 });
  // No direction is given, so the fixture's default applies: the cheque is missing from the
  // payments but found among the received cheques.
  await cheque({ chequeNo: '2', amountMinor: 41_00 });

  // The USD cheque stands between the two instalments and has no bank. Currencies are totalled
  // apart, 340 in TRY and 19 in USD.
  expect(await owner.call('karar.query', { text: 'bu ay ödemeler', companyId })).toMatchObject({
    filterSummary: 'Şirket: Ada · Tür: Ödemeler · Dönem: Ocak 2026',
    records: [{ overdue: true }, { overdue: false, bankName: null }, { bankName: 'Ziraat' }],
    totals: [
      { currency: 'TRY', count: 2, figure: { value: '340' } },
      { currency: 'USD', count: 1, figure: { value: '19' } },
    ],
    notes: [expect.any(String), expect.stringContaining('planlanan ödemeler')],
  });
  // Asking for loan payments alone drops the written cheque, and with it the USD total.
  expect(await owner.call('karar.query', { text: 'bu ayki kredi ödemeleri' })).toMatchObject({
    filterSummary: 'Tür: Kredi ödemeleri · Dönem: Ocak 2026',
    totals: [{ currency: 'TRY', count: 2 }],
  });
  expect(await owner.call('karar.query', { text: 'alınan çekler' })).toMatchObject({
    filterSummary: 'Tür: Alınan çekler',
    totals: [{ currency: 'TRY', count: 1, figure: { value: '41' } }],
  });
  // The bank is known from the loan, but the cheques carry none, so nothing matches and a note has
  // to say so.
  expect(await owner.call('karar.query', { text: 'Ziraat çekleri' })).toMatchObject({
    records: [],
    notes: [expect.any(String), expect.stringContaining('Çekler')],
  });

  const { id: other } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  // This user reaches only Bora. The name Ada must come back as an ignored word, just as an
  // unknown name would.
  const stranger = await core.signedIn('yonetici', { allCompanies: false, companyIds: [other] });
  expect(await stranger.call('karar.query', { text: 'Ada taksitleri' })).toMatchObject({
    ignored: ['Ada'],
    records: [],
  });
});

test('letters of guarantee that stand only among the loans are named', async () => {
  const { owner, product } = await testCash();
  // The letter is entered as a non-cash loan product, not as a guarantee record, so the answer has
  // no records and the last note must name it with its date.
  product({
    productType: 'Teminat mektubu',
    cashNoncash: 'gayrinakdi',
    maturityDate: '2026-01-30',
    currentRiskMinor: 5_00,
  });
  const { records, notes } = await owner.call('karar.query', { text: 'bu ay dolan teminat mektupları' });
  expect(records).toEqual([]);
  expect(notes.at(-1)).toContain('Ziraat · Teminat mektubu vadesi 30.01.2026');
});

test('of a loan that is repaid at its maturity only the principal is added up, and that is said', async () => {
  const { owner, product } = await testCash();
  // With a maturity date and no instalments, the principal is the one amount known.
  product({ maturityDate: '2026-01-30', currentRiskMinor: 5_00 });
  const { notes } = await owner.call('karar.query', { text: 'bu ayki kredi ödemeleri' });
  expect(notes.at(-1)).toContain('yalnız anapara');
});

test('on a Monday the weekend’s payments are today’s, not late', async () => {
  const { core, owner, loan } = await testCash();
  // 16 January 2026 is a Friday, the 18th a Sunday and the 19th a Monday.
  loan({ '2026-01-16': 1_00, '2026-01-18': 5_00, '2026-01-19': 7_00 });
  const dueDays = async (text: string) =>
    (await owner.call('karar.query', { text })).records.map(({ dueDate }) => dueDate);
  expect(await dueDays('4 gün içinde taksitler')).toEqual(['2026-01-16']);
  core.setNow('2026-01-19T09:00:00.000Z');
  // On Monday only Friday's instalment is late; Sunday's could not be paid before Monday.
  expect(await dueDays('geciken taksitler')).toEqual(['2026-01-16']);
  // Sunday's instalment counts as today's but keeps its own due date in the answer.
  expect(await dueDays('bugünkü taksitler')).toEqual(['2026-01-18', '2026-01-19']);
});

test('who may not read cheques or loans is told so, here and in the tools that draw on them', async () => {
  const { core, companyId, loan, cheque } = await testCash();
  loan({ '2026-01-20': 110_00 });
  await cheque({ direction: 'yazilan', amountMinor: 19_00 });
  // Signs in a new user per set of modules; the id contains the module names so that the users
  // stay distinct.
  const askedWith = async (...modules: ModuleId[]) => {
    const { call } = await core.signedIn('finans', {
      id: `ada${modules.join('')}`,
      allCompanies: true,
      modules: ['karar', ...modules],
    });
    const { records, unavailable } = await call('karar.query', { text: 'bu ay ödemeler' });
    return [records.length, unavailable.map(({ kind }) => kind)];
  };
  // 'nakit' opens both the instalment and the cheque. 'banka' opens the instalment and reports
  // cheques as closed. With neither, the whole kind of payments is reported.
  expect(await askedWith('nakit')).toEqual([2, []]);
  expect(await askedWith('banka')).toEqual([1, ['cek']]);
  expect(await askedWith()).toEqual([0, ['odeme']]);
  const { call } = await core.signedIn('finans', { id: 'ece', allCompanies: true, modules: ['karar'] });
  await expect(call('karar.settlementProducts', { companyId })).rejects.toMatchObject({ code: 'YETKI_YOK' });
  // The forecast options still answer without the analysis module; the second base merely carries
  // the reason why it can't be used.
  expect((await call('karar.forecastOptions', { companyId })).bases[1]?.reason).toContain('Analiz modülü');
});
