// The tests that set debts and losses against equity.
import { spendsBeforeIncome } from '#shared/analiz/tablolar/income/build.ts';
import { finansmanGideri } from '#shared/analiz/tablolar/income/finance-expense.ts';
import { incomeAccountsOpen } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { lacksBalanceSheet, NO_BALANCE_SHEET } from '#shared/analiz/tablolar/lines/income-alone.ts';
import { Decimal, ONE, toMoney } from '#shared/money/decimal.ts';
import type { ParameterReader } from '#shared/parametre/reader.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import { formatPercent, formatTRY } from '#shared/text/display.ts';
import { withCostsBeforeClosing } from '#shared/vergi/closed-costs.ts';
import { fgkKapsamNotu } from '#shared/vergi/uyum/finansman.ts';
import { fgkKurFarki } from '#shared/vergi/uyum/fx-loss.ts';
import { declaredThinCap, ortuluSermayeDegerlendir } from '../thin-cap.ts';
import { capitalAccountsOf, TTK376_LEVEL_TEXTS, ttk376Degerlendir } from '../ttk376.ts';
import {
  type ComplianceTest,
  lackingParameters,
  notComputable,
  outsideScope,
  type TestedPeriod,
  totalsOf,
} from './test.ts';

/**
 * Used by the test below and kept apart from it so that others can get the whole assessment. The
 * thresholds are passed on even if the reader has none, and the assessment deals with that through
 * its reason.
 */
export const capitalLossOf = ({ lines, sheet }: TestedPeriod, ask: ParameterReader) =>
  ttk376Degerlendir({
    ...capitalAccountsOf(lines),
    equity: totalsOf(sheet).equity,
    half: ask.decimal('TTK376_YARI_ESIK'),
    twoThirds: ask.decimal('TTK376_UCTEIKI_ESIK'),
  });

/**
 * Gathers the arguments for the assessment of thin capital. The result is falsy where the
 * coefficient is lacking, so callers must check it before reading its fields.
 */
export function thinCapOf(
  {
    lines,
    sheet,
    openingLines,
    openingSheet,
    foundedOn,
    declaration,
    marks,
    partnerYear,
    earlierBalances,
    taxDay,
  }: TestedPeriod,
  ask: ParameterReader,
) {
  // The coefficient is read for the tax day where the period has one, as is the rate in the test
  // of financing expense.
  const coefficient = ask.decimal('ORTULU_SERMAYE_KATI', taxDay);
  const declared = declaredThinCap(declaration?.ortuluSermaye);
  return (
    coefficient &&
    ortuluSermayeDegerlendir({
      coefficient,
      lines,
      openingLines,
      openingSheet,
      foundedOn,
      declared,
      marks,
      partnerYear,
      earlierBalances,
      periodEndEquity: totalsOf(sheet).equity,
    })
  );
}

export const CAPITAL_LOSS_TEST: ComplianceTest = {
  code: 'TTK376',
  name: 'TTK 376 sermaye kaybı ve borca batıklık',
  basis: 'TTK md. 376',
  evaluate(period, ask) {
    // Computed before the scope is known, but its outcome is used last: a company type outside the
    // rule is told so first, then a trial balance without balance sheet accounts, and only then
    // the assessment's own reason.
    const { reason, level, status, detailLines } = capitalLossOf(period, ask);
    const outside = outsideCapitalRule('TTK376', period.companyType);
    if (outside) return outsideScope(outside);
    if (lacksBalanceSheet(period.lines)) return notComputable(NO_BALANCE_SHEET);
    if (reason) return notComputable(reason, detailLines);
    const { result: resultText, action } = TTK376_LEVEL_TEXTS[level];
    return { status, resultText, detailLines, action };
  },
};

export const THIN_CAP_TEST: ComplianceTest = {
  code: 'ORTULU_SERMAYE',
  name: 'Örtülü sermaye',
  basis: 'KVK md. 12',
  evaluate(period, ask) {
    const thinCap = thinCapOf(period, ask);
    const outside = outsideCapitalRule('ORTULU_SERMAYE', period.companyType);
    if (outside) return outsideScope(outside);
    // Stands after the question of scope, so a firm that the rule doesn't concern isn't told about
    // missing parameters.
    if (!thinCap) return lackingParameters(ask);
    const { status, resultText, detailLines, action } = thinCap;
    return { status, resultText, detailLines, action };
  },
};

/** It isn't deductible at all, so the restriction doesn't refuse a part of it once more. */
const THIN_CAP_INTEREST =
  'Örtülü sermayeye isabet eden faiz ve kur farkı bütünüyle KKEG’dir (KVK md. 11/1-b). Bu kısmı finansman giderinden düşüp kısıtlamayı kalanla hesaplayın; yoksa aynı gider iki kez matraha eklenir.';

export const FINANCING_EXPENSE_TEST: ComplianceTest = {
  code: 'FGK',
  name: 'Finansman gider kısıtlaması',
  basis: 'KVK md. 11/1-i, GVK md. 41/1-9',
  evaluate(period, ask) {
    const { lines, sheet, taxDay, naceCode } = period;
    const rate = ask.decimal('FGK_KKEG_ORANI', taxDay);
    // Equity here includes the period's result as the sheet shows it, so a profit or loss of the
    // period shifts the comparison.
    const { liabilities, equity } = totalsOf(sheet);
    const compared = `Yabancı kaynak ${formatTRY(liabilities)}, özkaynak ${formatTRY(equity)}`;
    // Without balance sheet accounts both totals would be empty, and the next check would wrongly
    // read that as debts not exceeding equity.
    if (lacksBalanceSheet(lines)) return notComputable(NO_BALANCE_SHEET);
    // Negative equity is compared as zero. Debts equal to equity aren't restricted, and past this
    // point liabilities are above zero, which the division below relies on.
    if (!liabilities.greaterThan(Decimal.max(equity, 0)))
      return {
        status: 'UYGUN',
        resultText: 'Yabancı kaynak özkaynağı aşmıyor; kısıtlama uygulanmaz.',
        detailLines: [compared],
        action: 'Karşılaştırmayı her geçici vergi döneminin sonunda yineleyin.',
      };
    // The rate is asked for only now, because the answer above holds without it.
    if (!rate) return lackingParameters(ask, [compared]);

    // Only the part of the debts above equity counts: debts of 1000 and equity of 500 give 50%.
    // Debts of 800 and equity of −100 would give 900 / 800 = 112.5%, so the share is capped at
    // one.
    const share = Decimal.min(liabilities.minus(equity).div(liabilities), ONE);
    const disallowed = (expense: Decimal) => toMoney(expense.times(share).times(rate));
    // Closing entries bring expense accounts to zero, so the costs are first restored to what they
    // were before them.
    const spent = withCostsBeforeClosing(lines);
    const finance = finansmanGideri(spent);
    // Where income outweighs the expense, the figure may fall below zero; a negative restriction
    // would make no sense, so it becomes zero.
    const expense = Decimal.max(finance.value, 0);
    const fx = fgkKurFarki(spent);
    // The range runs from the financing expense alone to the expense with the exchange loss added.
    // With 60 of expense, a share of 100% and a rate of 10%, the lower end is 6.
    const [lower, upper] = [disallowed(expense), disallowed(expense.plus(fx.loss))];
    // A zero is believed only if the income accounts are still open or costs were booked before
    // any income. Otherwise the accounts may simply have been closed, and the test goes on to say
    // that the amount can't be told.
    if (upper.isZero() && (incomeAccountsOpen(spent) || spendsBeforeIncome(lines)))
      return {
        status: 'UYGUN',
        resultText: 'Finansman gideri bulunmadığı için kısıtlanacak tutar yok.',
        detailLines: [compared],
        action: 'Faiz, kur farkı veya vade farkı gideri yazıldığında testi yineleyin.',
      };
    // Skipped when there is nothing to restrict, as thin capital matters here only for interest
    // that could be refused twice.
    const thinCap = upper.isZero() ? null : thinCapOf(period, ask);
    // Needs both an excess of thin capital and an effect on expenses other than 'yok'; the upper
    // end of the range is then given as a maximum.
    const isRefusedAnyway = thinCap?.amounts.excess.greaterThan(0) && thinCap.expenseEffect !== 'yok';
    const range = isRefusedAnyway
      ? `en çok ${formatTRY(upper)}`
      : fx.loss.isZero()
        ? formatTRY(lower)
        : `${formatTRY(lower)} ile ${formatTRY(upper)} arasında`;
    // The upper amount is zero here only when closed accounts hide the expense, so the text admits
    // that instead of naming a sum. The line with the calculation shows the lower end; the
    // exchange loss adds a line of its own.
    return {
      status: 'DIKKAT',
      resultText:
        (upper.isZero()
          ? 'Yabancı kaynak özkaynağı aşıyor, ancak mizanda finansman gideri görünmüyor; gider hesapları kapatıldıysa tutar bu mizandan hesaplanamaz.'
          : `Yabancı kaynak özkaynağı aşıyor; kanunen kabul edilmeyen finansman gideri ${range}.`) +
        fgkKapsamNotu(naceCode),
      detailLines: [
        compared,
        `Aşan kısmın payı = (yabancı kaynak − özkaynak) / yabancı kaynak = ${formatPercent(share)} (en çok %100)`,
        `Finansman gideri = ${finance.methodLabel} = ${formatTRY(expense)}`,
        `KKEG = ${formatTRY(expense)} × ${formatPercent(share)} × ${formatPercent(rate)} = ${formatTRY(lower)}`,
        ...(fx.loss.isZero() ? [] : [fx.note(lower, upper)]),
        ...(isRefusedAnyway ? [THIN_CAP_INTEREST] : []),
      ],
      action:
        'Yatırımın maliyetine eklenen giderleri ayırıp kısıtlamaya giren tutarı beyannamede KKEG olarak gösterin.',
    };
  },
};
