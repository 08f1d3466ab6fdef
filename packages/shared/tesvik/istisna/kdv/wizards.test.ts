/*
 * Sends requests of the VAT wizards through the input schema and evaluateKdvInput, and compares
 * the verdict, the bases and the VAT amounts. One complete request per wizard serves as a base,
 * and the cases change single answers by spreading over it. A table covers the sums; the tests
 * after it cover unknown values, the watch over a sold machine and the list of documents.
 */
import { expect, test } from 'vitest';
import type { Figure } from '../../../money/figure.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '../../../parametre/seeds/index.ts';
import { evaluateKdvInput } from './evaluate.ts';
import { type KdvWizardRequest, kdvWizardInputSchema } from './input.ts';

/**
 * Parsing first puts the test requests through the schema's own checks. The day is fixed, so no
 * result depends on when the tests run.
 */
const run = (request: KdvWizardRequest, parameters = DEFAULT_LEGAL_PARAMETERS) =>
  evaluateKdvInput(kdvWizardInputSchema.parse(request), parameters, '2026-06-01');

/**
 * Brings a figure back to the minor units of the requests. An unknown value becomes null and so
 * stays apart from a real zero.
 */
const kurus = ({ value }: Figure) => value?.times(100).toNumber() ?? null;

/**
 * Narrows the union to one wizard, so that a base request keeps its own fields when a case spreads
 * over it.
 */
type Of<Wizard> = Extract<KdvWizardRequest, { wizard: Wizard }>;

const DATE = '2026-03-15';
/**
 * With all of it known, 40,000 + 5,000 + 1,000 = 46,000 can be deducted, and the other output VAT
 * of 13,000 helps to use it up. Most expected amounts below come from these two numbers.
 */
const vat = {
  loadedDirectMinor: 40_000,
  loadedSharedMinor: 5_000,
  otherCalculatedVatMinor: 13_000,
  carriedInMinor: 1_000,
};
const software = { key: 'a', kind: 'mobil', amountMinor: 700_000 } as const;
const support = { key: 'b', kind: 'bakim_destek', amountMinor: 30_000 } as const;
const zone: Of<'gecici20'> = {
  wizard: 'gecici20',
  date: DATE,
  producedInZone: 'evet',
  entrepreneurInZone: 'evet',
  earningsExemptPeriod: 'evet',
  components: [software, support],
  vat,
};
/**
 * The same 700,000 and 30,000 as in the software request, so that the two wizards can be compared
 * by their VAT.
 */
const research: Of<'m13'> = {
  wizard: 'm13',
  date: DATE,
  recipient: 'arge_merkezi',
  recipientDocumentKnown: 'evet',
  exclusiveUse: 'evet',
  isNew: 'evet',
  taxOfficeDocument: 'evet',
  machineList: 'evet',
  newAmountMinor: 700_000,
  usedAmountMinor: 30_000,
  vat,
};
/**
 * Has no VAT of the period, which is why its deductible and carried amounts are expected as null
 * and not as zero.
 */
const certified: Of<'d13'> = {
  wizard: 'd13',
  date: DATE,
  certificateHolder: 'evet',
  withinValidity: 'evet',
  inList: 'evet',
  realisedAsPlanned: 'evet',
  machineAmountMinor: 500_000,
  softwareAmountMinor: 200_000,
  outOfListAmountMinor: 30_000,
};
const service: Of<'hizmet_ihracati'> = {
  wizard: 'hizmet_ihracati',
  date: DATE,
  foreignCustomer: 'evet',
  benefitAbroad: 'evet',
  alsoGecici20: 'hayir',
  components: [{ key: 'a', kind: 'hizmet', amountMinor: 700_000 }],
  vat,
};
/**
 * The certificate doesn't cover line b, so b and c are taxed: 20,000 at 20% and 10,000 at 10% make
 * 4,000 + 1,000 = 5,000.
 */
const goods: Of<'ithalat'> = {
  wizard: 'ithalat',
  date: DATE,
  recipientQualifies: 'evet',
  exclusiveUse: 'evet',
  certificateCovers: 'hayir',
  deductionRight: 'evet',
  lines: [
    { key: 'a', kind: 'yeni_makine', vatBaseMinor: 700_000 },
    { key: 'b', kind: 'belge_kapsami', vatBaseMinor: 20_000 },
    { key: 'c', kind: 'diger', vatBaseMinor: 10_000, rate: 'indirimli10' },
  ],
};

/**
 * All amounts are in minor units. Null says that the wizard can't tell the amount, zero that it is
 * known to be nothing.
 */
type Case = readonly [
  what: string,
  request: KdvWizardRequest,
  verdict: string,
  bases: readonly [exempt: number, taxable: number, pending: number],
  vat: readonly [
    calculated: number,
    deductible: number | null,
    carried: number | null,
    refund: number | null,
  ],
];

/**
 * In the first case the support of 30,000 bears 6,000 of VAT. With the other 13,000 that makes
 * 19,000 to set off against 46,000, and 27,000 is carried on. Software made elsewhere owes 146,000
 * + 13,000, more than the 46,000, so nothing is left to carry. Amounts under an open condition are
 * pending and bear no VAT yet. The refund of an export is capped by the rate on its price: 20% of
 * 50,000 allows 10,000 of the 33,000 left over.
 */
const cases: readonly Case[] = [
  ['software and its support', zone, 'kismen', [700_000, 30_000, 0], [6_000, 19_000, 27_000, 0]],
  [
    'software and its update',
    { ...zone, components: [software, { ...support, kind: 'guncelleme' }] },
    'kapsam_ici',
    [730_000, 0, 0],
    [0, 13_000, 33_000, 0],
  ],
  [
    'software made elsewhere',
    { ...zone, producedInZone: 'hayir' },
    'kapsam_disi',
    [0, 730_000, 0],
    [146_000, 46_000, 0, 0],
  ],
  [
    'software sold after its maker’s earnings were exempt',
    { ...zone, date: '2029-01-01' },
    'kapsam_disi',
    [0, 730_000, 0],
    [146_000, 46_000, 0, 0],
  ],
  [
    'software with an open condition',
    { ...zone, components: [software], earningsExemptPeriod: undefined },
    'dogrulanmali',
    [0, 0, 700_000],
    [0, 13_000, 33_000, 0],
  ],
  [
    'software of no named kind',
    { ...zone, components: [{ ...software, kind: 'diger_yazilim' }] },
    'dogrulanmali',
    [0, 0, 700_000],
    [0, 13_000, 33_000, 0],
  ],
  // The buyer's invoice VAT is no output VAT of his.
  ['a new and a used machine', research, 'kismen', [700_000, 30_000, 0], [6_000, 13_000, 33_000, 0]],
  [
    'a machine for another kind of buyer',
    { ...research, recipient: 'diger' },
    'kapsam_disi',
    [0, 730_000, 0],
    [146_000, 13_000, 33_000, 0],
  ],
  [
    'a buyer without his papers',
    { ...research, recipientDocumentKnown: 'hayir', usedAmountMinor: 0 },
    'dogrulanmali',
    [0, 0, 700_000],
    [0, 13_000, 33_000, 0],
  ],
  ['purchases under a certificate', certified, 'kismen', [700_000, 30_000, 0], [6_000, null, null, 0]],
  ['an exported service', service, 'kapsam_ici', [700_000, 0, 0], [0, 13_000, 33_000, 33_000]],
  [
    'an exported service too cheap for its input VAT',
    { ...service, components: [{ key: 'a', kind: 'hizmet', amountMinor: 50_000 }] },
    'kapsam_ici',
    [50_000, 0, 0],
    [0, 13_000, 33_000, 10_000],
  ],
  [
    'an exported service with two exemptions',
    { ...service, alsoGecici20: 'evet' },
    'kapsam_ici',
    [700_000, 0, 0],
    [0, 13_000, 33_000, 33_000],
  ],
  ['an import of three kinds', goods, 'kismen', [700_000, 30_000, 0], [5_000, 5_000, null, 0]],
  [
    'an import without the right to deduct',
    { ...goods, deductionRight: 'hayir' },
    'kismen',
    [700_000, 30_000, 0],
    [5_000, 0, null, 0],
  ],
];

// An open verdict has to lower the status to kismi; any other verdict in the table is final.
test.each(cases)('%s', (_what, request, verdict, bases, amounts) => {
  const result = run(request);
  expect(result.verdict).toBe(verdict);
  expect([result.exemptBase, result.taxableBase, result.pendingBase].map(kurus)).toEqual(bases);
  const { calculatedVat, deductibleVat, carryForwardVat, refundEvaluationVat } = result;
  expect([calculatedVat, deductibleVat, carryForwardVat, refundEvaluationVat].map(kurus)).toEqual(amounts);
  expect(result.status).toBe(verdict === 'dogrulanmali' ? 'kismi' : 'kesin');
});

// One price missing among the answers leaves a partial result; with no price at all it is eksik.
test('what is unknown stays unknown, and lowers what the result claims', () => {
  const withoutPrice = run({ ...zone, components: [{ ...software, amountMinor: null }] });
  expect(withoutPrice).toMatchObject({ status: 'kismi', exemptBase: { value: null } });
  const nothing = run({
    ...zone,
    components: [software, support].map((part) => ({ ...part, amountMinor: null })),
  });
  expect(nothing.status).toBe('eksik');

  // The ledger starts in 2023.
  const { components, ...old } = run({ ...zone, date: '2022-12-31' });
  expect(components[1]?.vat.note).toBe(
    'KDV_ORANI_GENEL parametresinin 31.12.2022 tarihinde geçerli sürümü defterde yok; KDV hesaplanamadı.',
  );
  expect(old).toMatchObject({
    status: 'kismi',
    missingParameters: [{ code: 'KDV_ORANI_GENEL', asOf: '2022-12-31' }],
  });

  // A half-known input is summed as far as it goes and says so in its note: 5,000 loaded and 1,000
  // carried in make 6,000. Without the other output VAT there is no ceiling for the deduction, so
  // none is given.
  const shared = run({ ...zone, vat: { ...vat, loadedDirectMinor: null } });
  expect([shared.loadedVat, shared.deductibleVat].map(kurus)).toEqual([5_000, 6_000]);
  expect(shared.loadedVat.note).toContain('yalnız girilen kısım');
  const alone = run({ ...zone, vat: { ...vat, otherCalculatedVatMinor: null } });
  expect(alone.deductibleVat.note).toBe(
    "İndirilecek KDV hesaplanamadı: dönemin diğer hesaplanan KDV'si bilinmiyor.",
  );
});

// The machine is delivered in 2026, so its window closes on 2029-12-31 and the sale falls on the
// last day.
test('a sale of the machine within the window shows the VAT that will be claimed', () => {
  const sale = { date: '2029-12-31', kind: 'satis' } as const;
  const { watch, warnings } = run({ ...research, rate: 'indirimli10', events: [sale] });
  expect(watch).toMatchObject({ startDate: '2027-01-01', endDate: '2029-12-31', state: 'ihlal' });
  // 10% of the new machine's 700,000; the used one was never exempt and adds nothing.
  expect(watch && kurus(watch.exposureVat)).toBe(70_000);
  expect(warnings).toHaveLength(1);
  // A machine that isn't new gets no watch, and a warning says that its sale wasn't followed. The
  // array has to match in length, so exactly two warnings are expected.
  expect(run({ ...research, isNew: 'hayir', events: [sale] })).toMatchObject({
    watch: null,
    warnings: [expect.anything(), expect.stringContaining('izlenmedi')],
  });
});

test('an import under a certificate asks for no papers of a research centre', () => {
  // Only the line bought under a certificate is left, and toEqual fails on any further document.
  const { documents } = run({ ...goods, lines: goods.lines.filter(({ kind }) => kind === 'belge_kapsami') });
  expect(documents).toEqual(['Gümrük giriş beyannamesi', 'Yatırım teşvik belgesi ve ithal makine listesi']);
});
