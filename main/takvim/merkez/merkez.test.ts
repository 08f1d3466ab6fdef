/*
 * Pins down how the duties of the catalogue are judged for a company. The first tests call
 * profilDegeriCoz and uygunlukOf directly with hand-made cards; the later ones go through the
 * handlers on a test database, store records or move the clock, and read merkez.durum to see which
 * row or profile value has changed. `centre` gives them a signed-in owner and the company ADA,
 * while tests that hang on the day build a core of their own with a fixed `now`.
 */
import { expect, test } from 'vitest';
import { YUKUMLULUKLER } from '#shared/takvim/merkez/catalogue.ts';
import { profilDegeriCoz, uygunlukOf } from '#shared/takvim/merkez/evaluate.ts';
import { MERKEZ_REPORT_CODE } from '#shared/takvim/merkez/vocabulary.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { fiscalPeriods } from '../../db/schema/index.ts';
import { testBooks } from '../../testing/test-books.ts';
import { type TestUser, testCore } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

/**
 * `row` asks the server anew at each call and keeps no answer, so a test can use it before and
 * after a change. Its second argument lets another user ask for the same company.
 */
async function centre() {
  const core = await testCore();
  const books = testBooks(core.database);
  const owner = await core.signedIn('sahip');
  const companyId = books.company('ADA').id;
  const row = async (kod: string, user: TestUser = owner) =>
    (await user.call('merkez.durum', { companyId })).satirlar.find((one) => one.kod === kod);
  return { core, books, owner, companyId, row };
}

// Answer and records are weighed together. A 'hayir' that 2 records contradict becomes 'belirsiz',
// whereas a 'bilmiyorum' gives way to the same 2 records and becomes 'evet'. With neither an
// answer nor a record the value stays open.
test.each([
  ['evet', 0, 'evet'],
  ['hayir', 0, 'hayir'],
  ['hayir', 2, 'belirsiz'],
  ['bilmiyorum', 2, 'evet'],
  [undefined, 0, 'belirsiz'],
] as const)('the answer %s beside %i records counts as %s', (answer, adet, deger) => {
  expect(
    profilDegeriCoz('kamu_destegi', answer, new Map([['tkd_dosya', { adet, sonTarih: null }]])).deger,
  ).toBe(deger);
});

// The callback answers 'evet' to whatever is asked and the books are the same for each case, so
// the company type alone makes the difference. The association stays open here, where its card has
// no name; in the next table one named as an "İktisadi İşletmesi" gets 'uygulanir'.
test.each([
  ['AS', 'uygulanir'],
  ['SAHIS', 'uygulanmaz'],
  ['DERNEK', 'bilgi_eksik'],
  ['APARTMAN', 'uygulanmaz'],
  // Companies may be its partners, for whom the calendar keeps these days.
  ['ADI_ORTAKLIK', 'bilgi_eksik'],
] as const)('corporate tax for a company of type %s is %s', (companyType, expected) => {
  const kosul = YUKUMLULUKLER.find(({ kod }) => kod === 'kurumlar')?.kosul ?? {};
  expect(uygunlukOf(kosul, { companyType, bookType: 'bilanco' }, () => 'evet')).toBe(expected);
});

// The four results stand in the order of the codes in the body: kurumlar, gelir, gecici, kdv. The
// partnership shows the weight of the books: with 'isletme' the first three do not apply, with
// 'bilanco' corporate and provisional tax become 'bilgi_eksik' while income tax stays out.
test.each([
  ['ADI_ORTAKLIK', 'isletme', ['uygulanmaz', 'uygulanmaz', 'uygulanmaz', 'uygulanir'], 'Ada'],
  ['ADI_ORTAKLIK', 'bilanco', ['bilgi_eksik', 'uygulanmaz', 'bilgi_eksik', 'uygulanir'], 'Ada'],
  ['KOLLEKTIF', 'bilanco', ['uygulanmaz', 'uygulanmaz', 'uygulanmaz', 'uygulanir'], 'Ada'],
  ['SAHIS', 'isletme', ['uygulanmaz', 'uygulanir', 'uygulanir', 'uygulanir'], 'Ada'],
  [
    'DERNEK',
    'isletme',
    ['uygulanir', 'uygulanmaz', 'uygulanir', 'uygulanir'],
    'Ada Derneği İktisadi İşletmesi',
  ],
  ['VAKIF', 'bilanco', ['uygulanir', 'uygulanmaz', 'uygulanir', 'uygulanir'], 'Ada Vakfı İktisadi İşletmesi'],
] as const)(
  'corporate tax, income tax, provisional tax and VAT of %s with books of "%s"',
  (companyType, bookType, expected, name) => {
    // Looks the condition up by code, so the test follows the catalogue itself and keeps no copy
    // of its conditions.
    const kosulOf = (of: string) => YUKUMLULUKLER.find(({ kod }) => kod === of)?.kosul ?? {};
    const found = ['kurumlar', 'gelir', 'gecici', 'kdv'].map((kod) =>
      uygunlukOf(kosulOf(kod), { companyType, bookType, name }, () => 'evet'),
    );
    expect(found).toEqual(expected);
  },
);

test('who charges no VAT has none to ask back', () => {
  const card = { companyType: 'APARTMAN', bookType: 'isletme' } as const;
  // Comparing with a list of two also makes the test fail if either code disappears from the
  // catalogue, which a check of each found duty would miss.
  const ofVat = YUKUMLULUKLER.filter(({ kod }) => kod === 'kdv' || kod === 'kdv_iade');
  expect(ofVat.map(({ kosul }) => uygunlukOf(kosul, card, () => 'evet'))).toEqual([
    'uygulanmaz',
    'uygulanmaz',
  ]);
});

// The two associations differ in their names alone, and that is enough to turn 'uygulanmaz' into
// 'uygulanir'. Whoever changes how names are read has to keep both cases.
test.each([
  ['APARTMAN', 'Ada Apartmanı', 'uygulanmaz'],
  ['DERNEK', 'Ada Derneği', 'uygulanmaz'],
  ['DERNEK', 'Ada Derneği İktisadi İşletmesi', 'uygulanir'],
  ['DIGER', 'Ada', 'uygulanir'],
] as const)('only a taxable profit is lowered by depreciation: %s, %s', (companyType, name, expected) => {
  const kosul = YUKUMLULUKLER.find(({ kod }) => kod === 'amortisman')?.kosul ?? {};
  expect(uygunlukOf(kosul, { companyType, bookType: 'isletme', name }, () => 'evet')).toBe(expected);
});

test('a cooperative holds its general assembly, too', () => {
  const kosul = YUKUMLULUKLER.find(({ kod }) => kod === 'genel_kurul')?.kosul ?? {};
  // The sole trader is the counterpart: without him the test would pass even if the condition let
  // all company types through.
  const of = (companyType: 'KOOP' | 'SAHIS') =>
    uygunlukOf(kosul, { companyType, bookType: 'bilanco' }, () => 'evet');
  expect([of('KOOP'), of('SAHIS')]).toEqual(['uygulanir', 'uygulanmaz']);
});

test('a company in another country has no duties of the laws here, but its own business', () => {
  // Nothing on this card names a country. What sets it apart from a domestic LTD is the legal form
  // within the name and EUR as the default currency.
  const card = { companyType: 'LTD', bookType: 'bilanco', name: 'Ege GmbH', defaultCurrency: 'EUR' } as const;
  // Collects the duties that surely apply. Finding 'mizan' among them shows that group A is absent
  // because it was sorted out, not because the list came out empty.
  const asked = YUKUMLULUKLER.filter(({ kosul }) => uygunlukOf(kosul, card, () => 'evet') === 'uygulanir');
  expect(asked.map(({ grup }) => grup)).not.toContain('A');
  expect(asked.map(({ kod }) => kod)).toContain('mizan');
});

test('a duty follows its question; an answer is changed only from its version', async () => {
  const { owner, companyId, row } = await centre();
  const answer = (cevap: 'evet' | 'hayir', version: number | null) =>
    owner.call('merkez.profilKaydet', { companyId, soruKodu: 'calisan', cevap, version });
  // As long as nobody has answered 'calisan', it is unknown whether payroll applies, and that
  // already calls for attention.
  expect(await row('bordro')).toMatchObject({ uygunluk: 'bilgi_eksik', dikkat: true });
  // A version claims that a stored answer was read. None is stored yet, so the save ends in
  // BULUNAMADI; a first answer has to come with null, as on the next line.
  await expect(answer('hayir', 1)).rejects.toMatchObject({ code: 'BULUNAMADI' });
  await answer('hayir', null);
  expect(await row('bordro')).toMatchObject({
    uygunluk: 'profil_uygulanmaz',
    durum: 'gerekmiyor',
    dikkat: false,
  });
  // Version 1 is the current one here, so the refusal is due to the unchanged answer and not to
  // the version.
  await expect(answer('hayir', 1)).rejects.toThrow('Soru zaten bu cevapla kayıtlı.');
  // A different answer without a version is refused as well, because it would overwrite one that
  // the caller never claimed to have seen.
  await expect(answer('evet', null)).rejects.toThrow('daha önce cevap verilmiş');
  // This change succeeds and moves the row past version 1. The next call still names version 1 and
  // therefore runs into SURUM_CAKISMASI.
  await answer('evet', 1);
  await expect(answer('hayir', 1)).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  // The printed report has to show the same state as the view. The pattern follows the columns of
  // its table: title, responsible party, applicability, state. The gap of up to 25 characters
  // leaves room for the responsible party.
  expect(await reportText(owner, MERKEZ_REPORT_CODE, { sirket: companyId })).toMatch(
    /Aylık ücret bordrosu .{0,25} Uygulanır Kayıt yok/,
  );
});

test('the evaluation names work without a record, and the questions that are still open', async () => {
  const { owner, companyId } = await centre();
  // Reads the total twice, from the report's evaluation and from the view's summary, and demands
  // that they agree. The evaluation picks its findings with eksikIs while the view sums up with
  // merkezOzetle, so a change to one of them alone is caught here.
  const attention = async () => {
    const { degerlendirme } = await owner.call('degerlendirme.getir', {
      code: MERKEZ_REPORT_CODE,
      params: { sirket: companyId },
    });
    const { ozet } = await owner.call('merkez.durum', { companyId });
    expect(degerlendirme?.toplamDikkat).toBe(ozet.dikkatGerektiren);
    return [degerlendirme?.toplamDikkat, degerlendirme?.yargi];
  };
  const [before, texts] = await attention();
  expect(texts).toContain('10 profil sorusu cevapsız');
  // One answer moves both figures in opposite directions: the open questions fall from 10 to 9,
  // while the total that needs attention rises by 2.
  await owner.call('merkez.profilKaydet', { companyId, soruKodu: 'calisan', cevap: 'evet', version: null });
  // Payroll and the employees' records are now known to be missing.
  expect(await attention()).toEqual([Number(before) + 2, expect.stringContaining('9 profil sorusu')]);
});

test('a duty is looked after once its return is filed', async () => {
  const { owner, companyId, row } = await centre();
  // No return is stored yet. This first reading proves that the count of 1 below comes from the
  // return filed in between.
  expect(await row('kdv')).toMatchObject({ adet: 0 });
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-12',
    status: 'verildi',
    source: 'elle',
    totals: { odenecekMinor: 1 },
  });
  expect(await row('kdv')).toMatchObject({ durum: 'kayit_var', adet: 1 });
  const { id: shop } = await owner.call('companies.create', {
    code: 'BAKKAL',
    name: 'Bakkal',
    companyType: 'SAHIS',
    bookType: 'isletme',
  });
  // Both returns have the kind 'diger' and differ only in their note. Just the one that names
  // income tax may count for 'gelir', so the expected number is 1 and not 2.
  for (const note of ['Yıllık gelir vergisi', 'Damga vergisi'])
    await owner.call('beyanname.kaydet', {
      companyId: shop,
      kind: 'diger',
      periodLabel: '2025',
      status: 'verildi',
      note,
      totals: { odenecekMinor: 1 },
    });
  const { satirlar } = await owner.call('merkez.durum', { companyId: shop });
  expect(satirlar.find(({ kod }) => kod === 'gelir')).toMatchObject({ durum: 'kayit_var', adet: 1 });
});

test('depreciation that a book holds is no missing record', async () => {
  const { owner } = await centre();
  const card = { code: 'DOKTOR', name: 'Doktor', companyType: 'SERBEST_MESLEK' } as const;
  const { id: companyId } = await owner.call('companies.create', { ...card, bookType: 'serbest_meslek' });
  const { id: periodId } = await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12 });
  // Adds one expense of the given category to the book and returns whether depreciation still
  // calls for attention. Both calls write to the same company and period.
  const state = async (expenseCategory: 'kira' | 'amortisman') => {
    const money = { amountMinor: 900_000, vatRate: '0', vatMinor: 0, withholdingMinor: 0, collected: true };
    const what = {
      documentType: 'diger',
      kind: 'gider',
      expenseCategory,
      description: expenseCategory,
    } as const;
    const row = { entryDate: '2025-12-31', documentNo: null, ...what, ...money };
    await owner.call('defter.kayitEkle', { companyId, periodId, rows: [row] });
    const { satirlar } = await owner.call('merkez.durum', { companyId });
    return satirlar.find(({ kod }) => kod === 'amortisman')?.dikkat;
  };
  // The elements are evaluated from left to right, so the rent is booked first and changes nothing
  // about the missing depreciation. Swapped, the first entry would already settle the duty and the
  // second could no longer show it as missing.
  expect([await state('kira'), await state('amortisman')]).toEqual([true, false]);
});

test('an old return alone settles nothing while the one that was due last is missing', async () => {
  // The fixed day decides which return was due last; with another `now` the month named in the
  // explanation below would no longer fit.
  const core = await testCore({ seeded: true, now: '2026-03-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const row = async () =>
    (await owner.call('merkez.durum', { companyId })).satirlar.find(({ kod }) => kod === 'muhtasar');
  const file = (periodLabel: string, filedAt: string) => {
    const declared = { companyId, kind: 'muhtasar', periodLabel, filedAt, status: 'verildi' } as const;
    return owner.call('beyanname.kaydet', { ...declared, totals: { odenecekMinor: 1 } });
  };
  // The return for March 2024 supplies the last date, 2024-04-26, yet it does not settle the duty.
  // On 10 March 2026 the return looked for is that of January 2026, and the explanation has to
  // name it.
  await file('2024-03', '2024-04-26');
  expect(await row()).toMatchObject({
    dikkat: true,
    sonTarih: '2024-04-26',
    aciklama: expect.stringContaining('Ocak 2026'),
  });
  // Filing exactly the month that was named is enough. The months between March 2024 and January
  // 2026 stay without a return and are not held against the company.
  await file('2026-01', '2026-02-26');
  expect(await row()).toMatchObject({ durum: 'kayit_var', dikkat: false });
});

test('whoever files by the quarter lacks a return once the quarter is over, and each month after he changed', async () => {
  const core = await testCore({ seeded: true, now: '2026-03-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const file = (periodLabel: string) => {
    const declared = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi' } as const;
    return owner.call('beyanname.kaydet', { ...declared, totals: { odenecekMinor: 1 } });
  };
  // Moves the clock and asks again. Between two calls without a new return, a different result can
  // only come from the day.
  const lacks = async (day: string) => {
    core.setNow(`${day}T09:00:00.000Z`);
    const { satirlar } = await owner.call('merkez.durum', { companyId });
    return satirlar.find(({ kod }) => kod === 'muhtasar')?.dikkat;
  };
  await file('2025-Q4');
  // The return for the last quarter of 2025 is still the latest one due on 10 March 2026, because
  // the first quarter is running. On 4 May 2026 that quarter is over and its return is missing.
  expect([await lacks('2026-03-10'), await lacks('2026-05-04')]).toEqual([false, true]);
  // A return for January alone marks the change from quarters to months. On 30 March the first
  // quarter has not ended, so under the quarterly rhythm nothing would be missing; by the month,
  // February already is.
  await file('2026-01');
  expect(await lacks('2026-03-30')).toBe(true);
});

test('a return that the office has sent is no missing one', async () => {
  const core = await testCore({ seeded: true, now: '2026-03-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  const row = async () =>
    (await owner.call('merkez.durum', { companyId })).satirlar.find(({ kod }) => kod === 'muhtasar');
  // These four calls build on each other: the obligation needs the client, the candidates for
  // February arise from the obligation, and the work item is made from the candidates.
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Muhtasar' });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-02-01', to: '2026-02-28' });
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  // A planned work item is not yet a return. The duty stays without a record until the office
  // notes the return as sent.
  expect(await row()).toMatchObject({ durum: 'kayit_yok', dikkat: true });
  const sent = { state: 'gonderildi', sentOn: '2026-02-20', officialRef: 'T-1' } as const;
  // No beyanname.kaydet is called in this test, so the office's own record must be what counts,
  // and its `sentOn` becomes the last date of the row.
  await owner.call('ofis.beyanKaydet', { companyId, workItemId: items[0]?.id ?? '', ...sent });
  expect(await row()).toMatchObject({ durum: 'kayit_var', adet: 1, sonTarih: '2026-02-20' });
});

test('a liquidation owes no provisional tax', async () => {
  const core = await testCore({ seeded: true, now: '2026-03-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // Both periods carry the year 2025 and meet at 15 October. Nothing else is stored that speaks of
  // a liquidation, so the view has to conclude it from the split year alone.
  const days = [
    ['2025-01-01', '2025-10-14'],
    ['2025-10-15', '2025-12-31'],
  ] as const;
  // Awaited one by one in a loop, so the earlier period exists before the one that follows it is
  // created.
  for (const [startDate, endDate] of days)
    await owner.call('periods.create', { companyId, year: 2025, interimMonths: 12, startDate, endDate });
  const { satirlar } = await owner.call('merkez.durum', { companyId });
  // The card is that of an ordinary LTD and the day lies after the start of the second period,
  // which is what lets the waiver for 'gecici' in buildMerkezView take effect.
  expect(satirlar.find(({ kod }) => kod === 'gecici')?.uygunluk).toBe('uygulanmaz');
});

test('a closed company is asked for nothing but the returns that it still lacks', async () => {
  const core = await testCore({ seeded: true, now: '2026-03-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const companyId = testBooks(core.database).company('ADA').id;
  // Gives the codes of the rows that call for attention; flatMap drops the others by returning an
  // empty list for them.
  const asked = async () =>
    (await owner.call('merkez.durum', { companyId })).satirlar.flatMap(({ kod, dikkat }) =>
      dikkat ? kod : [],
    );
  // June 2025 is filed and nothing after it, so returns from the time before the closing are still
  // missing when the company is closed.
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'muhtasar',
    periodLabel: '2025-06',
    status: 'verildi',
    totals: { odenecekMinor: 1 },
  });
  // While the company is active, duties that have nothing to do with returns are asked for, too.
  // Without this line the last expectation could not show that the closing removed them.
  expect(await asked()).toContain('banka_hesap');
  // The status is changed from a version, so the current one is read just before.
  const { version } = await owner.call('companies.get', { id: companyId });
  await owner.call('companies.setStatus', { id: companyId, version, status: 'kapali', reason: 'Tasfiye' });
  expect(await asked()).toEqual(['muhtasar']);
});

test("only the company's live records count, and only for who has their module", async () => {
  const { core, books, owner, companyId, row } = await centre();
  const [bora, cem] = [books.company('BORA').id, books.company('CEM').id];
  // BORA is the creditor of each debt, and only the debtor varies. That keeps the company asked
  // for on one side and makes CEM's debt foreign to it.
  const owe = (debtorCompanyId: string) =>
    owner.call('sirketlerArasi.kaydet', {
      creditorCompanyId: bora,
      debtorCompanyId,
      entryDate: '2025-12-31',
      currency: 'TRY',
      amountMinor: 1,
    });
  // Three debts are written but only one may count: this one is closed on the next line, the
  // second is live, and the third is owed by CEM.
  const { id, version } = await owe(companyId);
  await owner.call('sirketlerArasi.durum', { id, version, status: 'kapali', reason: 'Borç ödendi' });
  await owe(companyId);
  await owe(cem);
  // The expected last date is 2026-01-15 although the debt was entered for 2025-12-31, so it is
  // not the entry date that the row shows.
  expect(await row('sirketler_arasi')).toMatchObject({ durum: 'kayit_var', adet: 1, sonTarih: '2026-01-15' });
  // This user may see all companies but has only the module 'uyum'. For him the row stays in the
  // list, yet with 'modul_kapali' and 0 in place of the real count of 1.
  expect(
    await row('sirketler_arasi', await core.signedIn('finans', { modules: ['uyum'], allCompanies: true })),
  ).toMatchObject({
    durum: 'modul_kapali',
    adet: 0,
  });
});

test('neither a rejected trial balance nor one of an archived period counts', async () => {
  const { books, companyId, row } = await centre();
  const [year, wrong] = [books.period(companyId, 2025), books.period(companyId, 2026)];
  books.mizan(year, 1, { status: 'reddedildi' });
  books.mizan(wrong);
  // Two trial balances exist, and the rejected one of 2025 is left out. The 1 that remains belongs
  // to 2026.
  expect(await row('mizan')).toMatchObject({ adet: 1 });
  // Only the period is archived; the trial balance itself is not touched. The count must therefore
  // look at the status of the period as well as at that of the record.
  saveWithHistory(fiscalPeriods, { id: wrong.id, version: wrong.version, status: 'arsiv' }, books.repo);
  expect(await row('mizan')).toMatchObject({ durum: 'kayit_yok', adet: 0 });
});

test('who has left no longer makes the company an employer, nor a finished project one that is supported', async () => {
  const { owner, companyId } = await centre();
  const { id: workplaceId } = await owner.call('sgkTesvik.isyeriKaydet', { companyId, name: 'Merkez' });
  // Returns the resolved value of one profile question. None of these questions is answered in
  // this test, so the value rests on the records alone.
  const profile = async (asked: string) =>
    (await owner.call('merkez.durum', { companyId })).profil.find(({ soruKodu }) => soruKodu === asked)
      ?.deger;
  const employs = () => profile('calisan');
  const employee = { workplaceId, code: '1', hireDate: '2024-01-01' };
  const { id, version } = await owner.call('sgkTesvik.calisanKaydet', employee);
  expect(await employs()).toBe('evet');
  await owner.call('sgkTesvik.calisanKaydet', { ...employee, id, version, exitDate: '2025-12-31' });
  // The fallback is 'belirsiz' and not 'hayir': a record that no longer counts proves nothing
  // about the company, and nobody has answered.
  expect(await employs()).toBe('belirsiz');

  const researcher = { companyId, personRef: 'AR-1', pathway: '5746', dailyNormalMinutes: 480 } as const;
  const person = await owner.call('argeBordro.personelKaydet', researcher);
  const project = { companyId, code: 'P-1', title: 'Yeni motor', phase: 'taslak' } as const;
  // The phase 'taslak' is enough for the project to count; it need not have been approved first.
  const saved = await owner.call('destek.projeKaydet', project);
  const researchAndSupport = async () => [await profile('ar_ge'), await profile('kamu_destegi')];
  expect(await researchAndSupport()).toEqual(['evet', 'evet']);
  const left = { id: person.id, version: person.version, exitDate: '2025-12-31' };
  await owner.call('argeBordro.personelKaydet', { ...researcher, ...left });
  const cancelled = { id: saved.id, version: saved.version, phase: 'iptal_edildi' } as const;
  // The later spread wins, so 'iptal_edildi' replaces 'taslak' while code and title stay the same.
  // The id and version make it a change of the saved project and not a second one.
  await owner.call('destek.projeKaydet', { ...project, ...cancelled });
  expect(await researchAndSupport()).toEqual(['belirsiz', 'belirsiz']);
});

test('a certificate that was cancelled or sold no longer makes the company an investor', async () => {
  const { owner, companyId } = await centre();
  const { id: certificateId } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    investmentMinor: 1_000_00,
    contributionRate: '0.300000',
    discountRate: '0.600000',
    issueDate: '2025-08-01',
  });
  // Reads the question 'yatirim_belgesi', which nobody answers here, so that the certificate alone
  // decides it.
  const invests = async () =>
    (await owner.call('merkez.durum', { companyId })).profil.find(
      ({ soruKodu }) => soruKodu === 'yatirim_belgesi',
    )?.deger;
  expect(await invests()).toBe('evet');
  const event = { kind: 'iptal_karari', eventDate: '2025-12-01' } as const;
  // The cancellation is stored as an event of the certificate, whose own entry is not edited. The
  // profile has to take such events into account to arrive at 'belirsiz'.
  await owner.call('tesvikYasam.eventAdd', { companyId, certificateId, ...event });
  expect(await invests()).toBe('belirsiz');
});
