/*
 * Exercises the customs exemption evaluation through its public functions, mostly
 * `evaluateGumrukFile`, and also the document check, the quantity rules, the notes and the DTO.
 * The tests spread their changes over one shared file with a single item and a single declaration
 * line. Expected numbers follow from those constants, so changing one of them shifts results in
 * many tests.
 */
import { expect, test } from 'vitest';
import { D } from '../../../money/decimal.ts';
import { documentCheck } from './document.ts';
import { evaluateGumrukFile } from './evaluate.ts';
import { gumrukEvaluationDto } from './evaluation.ts';
import type { GumrukFileData, GumrukItemData, GumrukLineData, GumrukLineTax } from './file-data.ts';
import { gumrukNotes } from './notes.ts';
import { declarationFits, effectiveApprovedQty } from './quantities.ts';

/**
 * Assessed at zero rather than null, so the assessment counts as known.
 */
const untaxed: GumrukLineTax = { assessed: D(0), exempt: 'hayir', paid: null };
const NO_TAXES: GumrukLineData['taxes'] = {
  gumruk_vergisi: untaxed,
  fon: untaxed,
  kdv: untaxed,
  otv: untaxed,
  ilave_vergi: untaxed,
  diger: untaxed,
};
/**
 * Ten pieces for 5000 make an approved unit value of 500.
 */
const item: GumrukItemData = {
  id: 'i',
  label: 'Spektrometre',
  gtip: '902730',
  description: null,
  unit: 'adet',
  approvedQty: D(10),
  approvedValue: D(5000),
  currency: 'EUR',
  purpose: 'Ölçüm',
  permit: 'gerekli_degil',
};
/**
 * Four pieces for 2200 make a unit value of 550, a tenth above the approved one, and leave 6
 * pieces and 2800 of value open.
 */
const line: GumrukLineData = {
  declarationId: 'd',
  declarationNo: 'B1',
  declarationDate: '2026-04-10',
  itemId: 'i',
  qty: D(4),
  value: D(2200),
  currency: 'EUR',
  fxRate: D(48),
  fxDate: '2026-04-10',
  taxes: NO_TAXES,
};
/**
 * The quantity is part of the id, so two revisions on one day stay distinct.
 */
const event = (kind: 'revizyon' | 'amac_disi' | 'kullanimda' | 'kapanis', date: string, qty: number) => ({
  id: `${kind}${date}${qty}`,
  itemId: 'i',
  kind,
  date,
  qty: D(qty),
  note: null,
});
/**
 * `today` is the document's last valid day, so the base file already sits on that boundary; one
 * day later it has expired.
 */
const data: GumrukFileData = {
  pathway: '5746_3_8',
  hasProject: true,
  closed: false,
  today: '2026-06-01',
  document: {
    typeCode: 'arge_muafiyet_yazisi',
    number: '77',
    date: '2026-03-01',
    validUntil: '2026-06-01',
    verified: true,
  },
  items: [item],
  lines: [line],
  events: [],
};

test('the last revision until the day is the approved quantity, and declaring all of it fits', () => {
  const events = [
    event('revizyon', '2026-05-02', 12),
    event('revizyon', '2026-05-02', 15),
    event('revizyon', '2026-07-01', 99),
  ];
  // Of the two revisions on 2026-05-02 the one recorded later wins, and the one in July isn't in
  // force yet.
  expect(effectiveApprovedQty(item, events, '2026-06-01')).toEqual(D(15));
  // Before the first revision the item's own quantity holds.
  expect(effectiveApprovedQty(item, events, '2026-05-01')).toEqual(D(10));
  // It doesn't tell what the new quantity is worth.
  expect(evaluateGumrukFile({ ...data, events }).items[0]?.balanceValue).toBeNull();
  // 4 already declared and 6 more reach exactly 10, which still fits.
  expect(declarationFits(D(10), D(4), D(6)).ok).toBe(true);
  // Without an approved quantity there is no limit to exceed.
  expect(declarationFits(null, D(4), D(600)).ok).toBe(true);
  // 999 and 1.5 make 1000.5, written the Turkish way in the message.
  expect(declarationFits(D(1000), D(999), D('1.5')).message).toMatch(
    /^Beyan edilen toplam miktar 1\.000,5, belgedeki onaylı miktar 1\.000\./,
  );
});

test.each<[Partial<GumrukFileData['document']>, string, RegExp]>([
  [{}, 'gecerli', /kullanıcı tarafından/],
  [{ verified: false }, 'dogrulanmali', /Tek Pencere/],
  [{ typeCode: 'baska' }, 'dogrulanmali', /kataloğa kayıtlı değil/],
  [{ typeCode: 'tgb_muafiyet_yazisi' }, 'gecerli', /kullanıcı tarafından/],
  [{ validUntil: '2026-05-31' }, 'suresi_doldu', /31\.05\.2026/],
  [{ typeCode: null, date: null }, 'eksik_bilgi', /: belge türü, belge tarihi\.$/],
  [{ typeCode: null, number: null }, 'belge_yok', /henüz kaydedilmedi/],
])('a document with %o is %s', (change, state, message) => {
  const check = documentCheck({ ...data, document: { ...data.document, ...change } });
  expect(check).toMatchObject({ state, messages: [expect.stringMatching(message)] });
  // This type is in the catalogue but not for the file's pathway, which shows in the note and not
  // in the state.
  if (change.typeCode === 'tgb_muafiyet_yazisi') expect(check.catalogNote).toContain('5746_3_8 yolu için');
});

/**
 * The fixed payment of 7 shows that payments are summed whatever the assessment: two such lines
 * give 14, or 1_400 in minor units.
 */
const taxed = (exempt: GumrukLineTax['exempt'], assessed: number | null): GumrukLineTax => ({
  assessed: assessed === null ? null : D(assessed),
  exempt,
  paid: D(7),
});

test('an amount is exempt only when the law names the tax and the document holds', () => {
  const lines = [
    {
      ...line,
      taxes: {
        ...NO_TAXES,
        gumruk_vergisi: taxed('evet', 900),
        otv: taxed('evet', 30),
        fon: taxed('hayir', 60),
      },
    },
    { ...line, taxes: { ...NO_TAXES, gumruk_vergisi: taxed('bilinmiyor', 11), otv: taxed('evet', null) } },
  ];
  const taxesOf = (changed: Partial<GumrukFileData>) =>
    gumrukEvaluationDto(evaluateGumrukFile({ ...data, lines, ...changed })).taxes;
  // Relies on the order of the tax kinds; the gap skips `kdv`.
  const [duty, fund, , otv] = taxesOf({});
  // The 900 answered with `evet` is confirmed, while the 11 without a known answer stays
  // unverified.
  expect(duty).toMatchObject({
    exemptConfirmedMinor: 90_000,
    exemptUnverifiedMinor: 1_100,
    paidMinor: 1_400,
  });
  expect(fund).toMatchObject({ payableMinor: 6_000, exemptConfirmedMinor: 0 });
  // The claimed 30 is not confirmed although the document holds, since the law doesn't name this
  // tax for the pathway. The second line's null assessment makes the total incomplete.
  expect(otv).toMatchObject({
    assessedKnown: false,
    exemptUnverifiedMinor: 3_000,
    payableMinor: 0,
    paidMinor: 700,
    notes: [
      expect.any(String),
      expect.stringContaining('doğru değildir'),
      expect.stringContaining('eksiktir'),
    ],
  });
  // The document's term ends for new imports; what was declared within it stays exempt.
  expect(taxesOf({ today: '2027-06-02' })[0]).toMatchObject({ exemptConfirmedMinor: 90_000 });
  // The line was declared on 2026-04-10, so one document begins a day too late and the other ends
  // a day too early.
  for (const [dates, why] of [
    // A new document was written over the old one.
    [{ date: '2026-04-11' }, 'ayrı dosya açın'],
    [{ validUntil: '2026-04-09' }, 'beyanname gününde geçerli'],
  ] as const) {
    const document = { ...data.document, ...dates };
    // With no document for the declaration's day the 900 joins the 11 as unverified, 911 in all.
    expect(taxesOf({ document })[0]).toMatchObject({
      exemptConfirmedMinor: 0,
      exemptUnverifiedMinor: 91_100,
      notes: expect.arrayContaining([expect.stringContaining(why)]),
    });
  }
});

test('an over-import blocks the closing, and what was used off purpose shows the tax waived on it', () => {
  // 4 and 8 pieces make 12 against 10 approved.
  const lines = [
    { ...line, taxes: { ...NO_TAXES, gumruk_vergisi: taxed('evet', 1000) } },
    { ...line, qty: D(8), taxes: { ...NO_TAXES, gumruk_vergisi: taxed('hayir', 3) } },
  ];
  const events = [event('amac_disi', '2026-05-01', 3)];
  const evaluation = evaluateGumrukFile({ ...data, lines, events });
  // Declared after the off-purpose use, so its pieces can't be among those used and its 9000 must
  // not change the waived share.
  const later = {
    ...line,
    declarationDate: '2026-05-02',
    taxes: { ...NO_TAXES, gumruk_vergisi: taxed('evet', 9000) },
  };
  expect(evaluateGumrukFile({ ...data, lines: [...lines, later], events }).offPurpose).toEqual(
    evaluation.offPurpose,
  );
  // Of 12 pieces 3 were used off purpose, which leaves 9 unaccounted for. The waived 1000 is
  // spread over all 12, so 3 of them carry 250; the 3 of tax on the other line was never waived
  // and doesn't count.
  expect(evaluation).toMatchObject({
    items: [{ balanceQty: D(-2), overImport: true, unaccountedQty: D(9) }],
    blockers: ['"Spektrometre" için ithal edilen miktar belgedeki onaylı miktarı aşıyor (bakiye −2).'],
    offPurpose: [{ qty: D(3), forgone: { gumruk_vergisi: D(250) } }],
    canClose: false,
  });
  const notes = gumrukNotes({ code: 'G1', status: 'aktif', fileStatus: 'acik' }, evaluation);
  expect(notes.critical).toHaveLength(2);
  expect(notes.next).toEqual([
    expect.stringMatching(/^G1: Amaç dışı/),
    expect.stringContaining('kullanımını'),
  ]);
  // The same evaluation raises nothing critical once the file is closed.
  expect(gumrukNotes({ code: 'G1', status: 'aktif', fileStatus: 'kapandi' }, evaluation).critical).toEqual(
    [],
  );
});

test('once everything was sold off purpose, all of the waived tax is owed, but for what was returned', () => {
  const duty = (amount: number) => ({ ...NO_TAXES, gumruk_vergisi: taxed('evet', amount) });
  const lines = [
    { ...line, qty: D(10), taxes: duty(100) },
    { ...line, qty: D(10), declarationDate: '2026-05-10', taxes: duty(300) },
  ];
  // The first 4 pieces can come only from the first ten, which carry 100, so they take 40. These
  // 16 are all that is left and take the other 60 and the 300 of the second line.
  const sold = event('amac_disi', '2026-05-11', 16);
  const owed = (...events: GumrukFileData['events']) =>
    evaluateGumrukFile({ ...data, lines, events }).offPurpose[0]?.forgone.gumruk_vergisi;
  expect(owed(event('amac_disi', '2026-05-01', 4), sold)).toEqual(D(400));
  // Returned goods owe nothing, so the first 40 drops out of the 400.
  expect(owed({ ...event('amac_disi', '2026-05-01', 4), kind: 'iade_ihrac' }, sold)).toEqual(D(360));
});

test.each([
  [[10, 4], 6, 0],
  [[3, 4], 3, 3],
  [[10, 10], 0, 0],
  [[12, 0], 10, -2],
])('of ten pieces, %j put to use and sold, %d are in use and %d unaccounted', ([used, sold], inUse, rest) => {
  // With 3 in use and 4 sold, the sale is met from the 7 unaccounted pieces and 3 remain. Putting
  // 12 of 10 to use shows as −2 unaccounted, with use capped at 10.
  const events = [event('kullanimda', '2026-05-01', used ?? 0), event('amac_disi', '2026-05-02', sold ?? 0)];
  const { items } = evaluateGumrukFile({ ...data, lines: [{ ...line, qty: D(10) }], events });
  expect(items[0]).toMatchObject({ usedQty: D(inUse), unaccountedQty: D(rest) });
});

test.each([
  ['2026-04-13', '2026-04-10', 0],
  ['2026-04-13', '2026-04-13', 0],
  ['2026-04-13', '2026-04-09', 1],
  ['2026-04-13', '2026-04-14', 1],
])('on %s, a Monday, the rate of %s is doubted %i times', (declarationDate, fxDate, doubts) => {
  // Friday's bulletin holds over the weekend, so the 10th passes and the 9th is too old; a rate
  // from after the declaration is doubted as well.
  const { fxNotes } = evaluateGumrukFile({ ...data, lines: [{ ...line, declarationDate, fxDate }] });
  expect(fxNotes).toHaveLength(doubts);
});

test('goods that were in use before their declaration’s day are pointed out', () => {
  const warningsOn = (day: string) =>
    evaluateGumrukFile({ ...data, events: [event('kullanimda', day, 2)] }).warnings;
  // Use on the day of the declaration itself is fine.
  expect(warningsOn('2026-04-10')).toEqual([]);
  expect(warningsOn('2026-04-09')).toEqual([expect.stringContaining('09.04.2026 tarihine kadar')]);
});

test.each([
  ['with goods still to come', {}, false],
  ['whose balance is used up', { lines: [{ ...line, qty: D(10) }] }, true],
  ['whose items were closed', { events: [event('kapanis', '2026-05-02', 0)] }, true],
  ['whose document has expired', { today: '2026-06-02' }, true],
  ['that is closed', { today: '2026-06-02', closed: true }, false],
])('a file %s can be closed: %o', (_, change, canClose) => {
  // Either a used-up balance, closed items or an expired document is enough, but a file that is
  // already closed can't be closed again.
  expect(evaluateGumrukFile({ ...data, ...change }).canClose).toBe(canClose);
});

test.each<[string, Partial<GumrukItemData>, Partial<GumrukLineData>, object]>([
  ['dearer than approved', {}, {}, { balanceValue: D(2800), unitValueDiffRatio: D('0.1') }],
  ['in another currency', {}, { currency: 'USD' }, { balanceValue: null, unitValueDiffRatio: null }],
  ['without a currency', {}, { currency: null }, { balanceValue: D(2800), unitValueDiffRatio: D('0.1') }],
  ['without a value', {}, { value: null }, { balanceValue: null, importedQty: D(4) }],
  ['approved at no value', { approvedValue: D(0) }, {}, { unitValueDiffRatio: null, valueNotes: [] }],
])('a line %s is held against the approved value only when it can be', (_, approved, declared, expected) => {
  // A line without a currency is compared as if it were in the approved one. An approved value of
  // zero gives no ratio, as there is nothing to divide by.
  const { items } = evaluateGumrukFile({
    ...data,
    items: [{ ...item, ...approved }],
    lines: [{ ...line, ...declared }],
  });
  expect(items[0]).toMatchObject(expected);
});
