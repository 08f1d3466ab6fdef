/*
 * Pins down the duty, the verdict and the status of a paper by running evaluateDamgaInput on the
 * seeded legal parameters. Each row of the table changes a contract of 10 May 2026 in a few fields
 * and states the four figures expected; the last test takes one parameter out of the set. Because
 * the rows rest on the seeds, a changed seed value can move the figures without any change in the
 * calculation. Amounts are in kuruş, so 100_000_00 is 100.000 TL.
 */
import { expect, test } from 'vitest';
import { DEFAULT_LEGAL_PARAMETERS } from '../../../parametre/seeds/index.ts';
import { DAMGA_BASIS_DEFS } from './bases.ts';
import { evaluateDamgaInput } from './evaluate.ts';
import { damgaInputSchema } from './input.ts';

/**
 * The input goes through the schema, as a user's would, before it is evaluated. The case is spread
 * last, so it can replace the document, the date and the basis given here.
 */
const evaluate = (input: object, set = DEFAULT_LEGAL_PARAMETERS) =>
  evaluateDamgaInput(
    damgaInputSchema.parse({
      docKind: 'arge_tasarim_sozlesmesi',
      date: '2026-05-10',
      basis: 'yok',
      ...input,
    }),
    set,
  );
/**
 * Answers every condition of the basis with 'evet' and has the evidence at hand. The keys come
 * from the definitions, so a condition added there is answered too. A case that spoils one point
 * must set it after this spread, or the spread puts it right again.
 */
const confirmed = (basis: keyof typeof DAMGA_BASIS_DEFS) => ({
  basis,
  evidence: 'evet',
  answers: Object.fromEntries(DAMGA_BASIS_DEFS[basis].conditions.map(({ key }) => [key, 'evet'])),
});

// Before the exemption, exempt, payable, payable if the basis were confirmed.
type Case = [string, object, (string | undefined)[], string, string];

// Contracts: 100.000 × 0,948 % = 948, also for three copies. Wages: (1.421.200 − 33.030) × 0,759 %
// = 10.536,21 in full, (1.321.200 − 33.030) × 0,759 % = 9.777,21 exempt, and 759 left for the
// 100.000 above the limit.
test.each<Case>([
  ['no exemption', { amountMinor: 100_000_00, copies: 3 }, ['948', '0', '948', '948'], 'istenmedi', 'kesin'],
  [
    'a year without a cap of its own yet',
    { amountMinor: 100_000_00, date: '2027-01-11' },
    ['948', '0', '948', '948'],
    'istenmedi',
    'kesin',
  ],
  [
    'a confirmed one above the last known cap, in a year without its own',
    { amountMinor: 900_000_000_000_00, date: '2027-01-11', ...confirmed('5746_3_4') },
    [undefined, '8532000000', '0', '0'],
    'dogrulandi',
    'eksik',
  ],
  [
    'a confirmed one',
    { amountMinor: 100_000_00, ...confirmed('5746_3_4') },
    ['948', '948', '0', '0'],
    'dogrulandi',
    'kesin',
  ],
  [
    'evidence that is not at hand',
    { amountMinor: 100_000_00, ...confirmed('5746_3_4'), evidence: 'hayir' },
    ['948', '0', '948', '0'],
    'dogrulanmali',
    'kismi',
  ],
  [
    'a condition that is not met',
    { amountMinor: 100_000_00, ...confirmed('5746_3_4'), answers: { kapsam: 'evet', ilgi: 'hayir' } },
    ['948', '0', '948', '948'],
    'dogrulanmali',
    'kesin',
  ],
  [
    'a basis for other papers',
    { amountMinor: 100_000_00, ...confirmed('4691_gecici2') },
    ['948', '0', '948', '948'],
    'dogrulanmali',
    'kesin',
  ],
  [
    'a paper from after the law',
    { date: '2029-01-01', amountMinor: 100_000_00, ...confirmed('5746_3_4') },
    ['948', '0', '948', '948'],
    'dogrulanmali',
    'kesin',
  ],
  [
    'another basis without its wording',
    { amountMinor: 100_000_00, ...confirmed('diger') },
    ['948', '0', '948', '0'],
    'dogrulanmali',
    'kismi',
  ],
  [
    'a contract above the maximum',
    { amountMinor: 400_000_000_000, currency: 'USD', fxRate: '40.5', ...confirmed('5746_3_4') },
    ['29115961.1', '29115961.1', '0', '0'],
    'dogrulandi',
    'kesin',
  ],
  [
    'a currency without its rate',
    { amountMinor: 5_000_00, currency: 'USD', ...confirmed('5746_3_4') },
    [undefined, undefined, undefined, undefined],
    'dogrulandi',
    'eksik',
  ],
  [
    'a fixed duty, for each copy',
    { docKind: 'ithalat_beyannamesi', currency: 'EUR', copies: 2, ...confirmed('5746_3_8') },
    ['3211.6', '3211.6', '0', '0'],
    'dogrulandi',
    'kesin',
  ],
  // 40 × 33.030 = 1.321.200: the wage beyond it is taxed, and the minimum wage is nobody's.
  [
    'a wage above its limit',
    { docKind: 'ucret_kagidi', amountMinor: 1_421_200_00, ...confirmed('4691_gecici2') },
    ['10536.21', '9777.21', '759', '759'],
    'dogrulandi',
    'kesin',
  ],
  [
    'a wage from before the limit',
    { docKind: 'ucret_kagidi', date: '2025-07-31', amountMinor: 1_421_200_00, ...confirmed('4691_gecici2') },
    ['10589.53', '10589.53', '0', '0'],
    'dogrulandi',
    'kesin',
  ],
])('%s', (_, input, figures, basisVerdict, status) => {
  const result = evaluate(input);
  const { taxBeforeExemption, exemptTax, taxPayable, taxIfExempt } = result;
  // Compared as text, so the decimals must match to the last digit. A missing value turns into
  // undefined and cannot pass for '0'.
  expect(
    [taxBeforeExemption, exemptTax, taxPayable, taxIfExempt].map(({ value }) => value?.toString()),
  ).toEqual(figures);
  expect(result).toMatchObject({ basisVerdict, status });
});

test('without the wage limit the exempt part is missing, not zero', () => {
  // Drops every version of the limit, not only the one of that day. Had later versions been left,
  // the wage would count as one from before there was a limit and be exempt in full.
  const set = DEFAULT_LEGAL_PARAMETERS.filter(({ code }) => code !== 'ARGE_UCRET_TAVAN_KATI');
  // 50.000 TL would be far below the limit, yet nothing is assumed: the exempt and payable duty
  // stay empty while the duty before exemption, which does not need the limit, is certain.
  const result = evaluate({ docKind: 'ucret_kagidi', amountMinor: 50_000_00, ...confirmed('5746_3_4') }, set);
  expect(result).toMatchObject({
    taxBeforeExemption: { status: 'kesin' },
    exemptTax: {
      value: null,
      note: 'İstisna kapsamındaki vergi hesaplanamadı: bedel, ücret sınırı ya da oran eksik.',
    },
    taxPayable: { value: null },
    missingParameters: [{ code: 'ARGE_UCRET_TAVAN_KATI' }],
    status: 'eksik',
  });
});
