/*
 * Runs the checks of a trial balance and of a balance sheet on small hand-made figures, and
 * compares which checks come out, how severe they are and what the user is told. Each test starts
 * from figures that pass and changes just what it is about, so a code that appears or changes
 * follows from that change. The results then go through the two later steps: the milder rules for
 * statements, and the form that the window reads.
 */
import { describe, expect, test } from 'vitest';
import { buildBalanceSheet } from '../../../analiz/tablolar/balance/build.ts';
import { D } from '../../../money/decimal.ts';
import { statementLine } from '../kalemler/statement-line.ts';
import { runBalanceSheetChecks } from './balance-sheet.ts';
import { checkDto, type DataQualityCheck } from './check.ts';
import { applyStatementSourceRules } from './statement-source.ts';
import { runTrialBalanceChecks, type TrialBalanceSummary } from './trial-balance.ts';

/**
 * A trial balance that passes: 500 on both sides, two lines, no turnovers. The changes are spread
 * last, so they replace the defaults.
 */
const summary = (changes: Partial<TrialBalanceSummary>): TrialBalanceSummary => ({
  totalDebit: D(0),
  totalCredit: D(0),
  totalDebitBalance: D(500),
  totalCreditBalance: D(500),
  zeroBalanceLines: 0,
  parseErrors: [],
  lineCount: 2,
  ...changes,
});

/**
 * Keeps the order of the checks, so the tests that compare these texts also fix the sequence in
 * which checks are returned.
 */
const codesOf = (checks: readonly DataQualityCheck[]) =>
  checks.map(({ checkCode, severity, passed }) => `${checkCode} ${severity} ${passed}`);
const find = (checks: readonly DataQualityCheck[], code: string) =>
  checks.find(({ checkCode }) => checkCode === code);

describe('trial balance', () => {
  test('turnovers and zero balances are mentioned only where there are some', () => {
    expect(codesOf(runTrialBalanceChecks(summary({})))).toEqual([
      'MIZAN_DENKLIGI ERROR true',
      'TUTAR_OKUMA ERROR true',
      'SATIR_SAYISI ERROR true',
    ]);
    // Turnovers of 9 and 8 add a failed warning, yet the balances still agree at 500, so the first
    // check passes. The line count of 0 fails as an error; the one zero balance is mere
    // information and passes.
    const differing = summary({ totalDebit: D(9), totalCredit: D(8), zeroBalanceLines: 1, lineCount: 0 });
    expect(codesOf(runTrialBalanceChecks(differing))).toEqual([
      'MIZAN_DENKLIGI ERROR true',
      'MIZAN_TUTAR_DENKLIGI WARNING false',
      'TUTAR_OKUMA ERROR true',
      'SATIR_SAYISI ERROR false',
      'SIFIR_BAKIYE INFO true',
    ]);
  });

  test('unreadable amounts: five rows in the message, fifty in the detail', () => {
    // Sixty errors exceed both limits, so the message must give the full count although it names
    // five rows and the detail holds fifty.
    const parseErrors = Array.from({ length: 60 }, (_, index) => ({ rowNo: index + 1, message: 'x' }));
    const check = find(runTrialBalanceChecks(summary({ parseErrors })), 'TUTAR_OKUMA');
    expect(check?.message).toContain('60 satırda');
    expect(check?.message).toContain('(ilk hatalar: satır 1, satır 2, satır 3, satır 4, satır 5)');
    expect(check?.detail).toEqual({ errors: parseErrors.slice(0, 50) });
  });

  test('unbalanced vouchers explain a difference', () => {
    // A negative difference means too much credit. The two add up to -150, which is the gap
    // between the 350 and 500 below.
    const vouchers = [-250, 100].map((difference, index) => ({
      voucherNo: `${index + 7}`,
      date: '2025-03-01',
      difference: D(difference),
    }));
    const unbalanced = summary({
      totalDebitBalance: D(350),
      unbalancedVouchers: vouchers,
      unbalancedVoucherCount: 10,
    });
    // Two vouchers are listed out of a count of 10, hence the 8 more at the end of the message.
    const check = find(runTrialBalanceChecks(unbalanced), 'MIZAN_DENKLIGI');
    expect(check?.message).toContain(
      'fark 150,00 ₺. Kaynak programda borç ve alacak toplamı tutmayan fiş sayısı 10: 7 nolu fiş (01.03.2025): alacak 250,00 ₺ fazla; 8 nolu fiş (01.03.2025): borç 100,00 ₺ fazla; ve 8 fiş daha.',
    );
    expect(check?.detail).toMatchObject({ unbalancedVoucherCount: 10, totalDebitBalance: '350.00' });
  });
});

describe('balance sheet', () => {
  // A positive net is a debit, a negative one a credit. Object.entries gives whole-number keys in
  // ascending order and then others such as A1, whatever order they were written in.
  const checksOf = (balances: Record<string, number>, companyType?: string) =>
    runBalanceSheetChecks(
      buildBalanceSheet(
        Object.entries(balances).map(([code, net], index) =>
          statementLine(index + 1, code, code, net < 0 ? 'alacak' : 'borc', D(net)),
        ),
      ),
      companyType,
    );

  test.each([
    ['AS', 'sermaye kaybı/borca batıklık göstergesidir'],
    ['KOOP', '1163 sayılı Kooperatifler Kanunu md. 63 uygulanır'],
    ['DERNEK', 'bu şirket türü için sermaye kaybı derecelendirilmez'],
  ])('negative equity is told to a company of type %s as the law has it', (companyType, told) => {
    // Assets of 500 against debts of 700 leave equity at -200, which the loss of 200 on 580 brings
    // about.
    const checks = checksOf({ 100: 500, 320: -700, 580: 200 }, companyType);
    expect(find(checks, 'NEGATIF_OZKAYNAK')?.message).toContain(told);
  });

  // In the unbalanced cases 100 is missing on the credit side. An open income of 70 explains part
  // of it and leaves 30; an off-balance credit of 100 covers it all and lowers the error to a
  // warning.
  test.each<[string, Record<string, number>, string[], string]>([
    ['balanced', { 100: 500, 500: -500 }, ['BILANCO_DENKLIGI ERROR true'], 'denkliği sağlandı'],
    [
      'negative equity',
      { 100: 500, 320: -700, 580: 200 },
      ['BILANCO_DENKLIGI ERROR true', 'NEGATIF_OZKAYNAK WARNING false'],
      'denkliği sağlandı',
    ],
    [
      'unbalanced',
      { 100: 500, 500: -400 },
      ['BILANCO_DENKLIGI ERROR false'],
      'açık gelir ve gider hesabı yok',
    ],
    [
      'an open result that explains the difference in part',
      { 100: 500, 500: -400, 600: -70 },
      ['BILANCO_DENKLIGI ERROR false'],
      'asıl fark 30,00 ₺',
    ],
    [
      'off-balance accounts on one side',
      { 100: 500, 500: -400, 900: -100 },
      ['BILANCO_DENKLIGI WARNING false'],
      'nazım hesapların',
    ],
    [
      'a line outside the sheet',
      { 100: 500, 500: -500, A1: 5 },
      ['BILANCO_DENKLIGI ERROR true', 'BILANCO_DISI_SATIR WARNING false'],
      'denkliği sağlandı',
    ],
  ])('%s', (_, balances, codes, message) => {
    const checks = checksOf(balances);
    expect(codesOf(checks)).toEqual(codes);
    expect(checks[0]?.message).toContain(message);
  });
});

test('a statement that does not agree may be accepted; what it has no figures for is left out', () => {
  // The turnovers differ by 1 and the balances by 1. The check of the turnovers disappears, while
  // that of the balances moves to the end as a warning with the source put before its message.
  const checks = runTrialBalanceChecks(summary({ totalDebit: D(1), totalCreditBalance: D(499) }));
  const adjusted = applyStatementSourceRules(checks);
  expect(codesOf(adjusted)).toEqual([
    'TUTAR_OKUMA ERROR true',
    'SATIR_SAYISI ERROR true',
    'MIZAN_DENKLIGI WARNING false',
  ]);
  expect(adjusted.at(-1)?.message).toMatch(
    /^\[Beyanname\/doğrudan tablo kaynağı\] Mizan bakiyeleri denk değil/,
  );
});

// A stored check has its detail as JSON text under another key, and the presence of that key
// decides whether it is parsed.
test('the window reads a fresh and a stored check alike', () => {
  const check = { checkCode: 'X', severity: 'INFO', passed: true, message: 'm' } as const;
  const dto = { code: 'X', severity: 'INFO', passed: true, message: 'm', detail: { a: '1.00' } };
  expect(checkDto({ ...check, detail: { a: '1.00' } })).toEqual(dto);
  expect(checkDto({ ...check, detailJson: '{"a":"1.00"}' })).toEqual(dto);
});
