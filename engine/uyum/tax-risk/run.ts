/*
 * Turns one trial balance into a sorted list of tax risk items. Statements the caller already has
 * are reused and the others are built from the lines; with them the net result, the partners'
 * interest, the thin capital and the legal parameters form one context that the signals read. The
 * items are then adjusted for a missing balance sheet and for a profit that isn't certain. The
 * work is a generator, so a caller may spread it out or run it through at once.
 */
import type { BalanceSheet } from '#shared/analiz/tablolar/balance/balance-sheet.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { type NetResult, netResultFromBalance } from '#shared/analiz/tablolar/balance/net-result.ts';
import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { SUPHELI_ALACAK_SINIRI_KODU } from '#shared/parametre/codes.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { FULL_YEAR_MONTHS } from '#shared/sirket/periods/periods.ts';
import {
  RAW_ORDER,
  TAX_RISK_DEFS,
  TAX_RISK_DISCLAIMERS,
  TAX_RISK_PACK_VERSION,
  TAX_RISK_SOURCES,
} from '#shared/uyum/tax-risk/definitions.ts';
import { vatCarriedBy } from '#shared/vergi/kdv/carried.ts';
import { statementTotals } from '../../analiz/totals.ts';
import { partnerInterestOf } from '../../kapanis/items/partners.ts';
import { thinCapOf } from '../tests/equity-tests.ts';
import type { TestedPeriod } from '../tests/test.ts';
import { unsureProfitOf } from '../tests/unsure-profit.ts';
import {
  bankReconciliation,
  carriedVat,
  doubtfulReceivables,
  orderAdvances,
  shareholderReceivables,
} from './account-signals.ts';
import {
  capitalLoss,
  declaredLoss,
  financingExpense,
  profitability,
  thinCapitalisation,
} from './equity-signals.ts';
import { insufficient, type TaxRiskContext, type TaxRiskItem } from './item.ts';

/**
 * The order counts: signals of equal risk keep it in the result, because the sort is stable.
 */
const SIGNALS = [
  shareholderReceivables,
  thinCapitalisation,
  financingExpense,
  carriedVat,
  declaredLoss,
  capitalLoss,
  orderAdvances,
  doubtfulReceivables,
  profitability,
  bankReconciliation,
];

/** One item for each signal, the gravest first. */
function* computeTaxRisks(context: TaxRiskContext): Steps<TaxRiskItem[]> {
  const items: TaxRiskItem[] = [];
  for (const signal of SIGNALS) {
    // Hands control back before each signal, so a caller that works in steps can pause between
    // them.
    yield;
    items.push(signal(context));
  }
  // A level that RAW_ORDER doesn't hold would get −1 and come first, so a new level has to be
  // added there too.
  return items.sort((a, b) => RAW_ORDER.indexOf(a.riskLevel) - RAW_ORDER.indexOf(b.riskLevel));
}

/** Signals that the income statement alone decides. */
const ON_INCOME: readonly string[] = ['ZARAR_BEYANI', 'KARLILIK_GOSTERGESI'];

/**
 * Replaces an item by one that names the reason, where balances are lacking. Items without a value
 * keep their own explanation, and the two signals on income survive because they need no balance
 * sheet.
 */
const withoutBalances = (item: TaxRiskItem, reason: string): TaxRiskItem =>
  item.value === null || ON_INCOME.includes(item.code)
    ? item
    : insufficient(TAX_RISK_DEFS[item.code], reason);

/** Signals that rest on the equity or on the period's result. */
const ON_PROFIT: readonly string[] = [
  'ORTAKLARDAN_ALACAKLAR',
  'FINANSMAN_GIDER_KISITI',
  'SERMAYE_KAYBI',
  'ZARAR_BEYANI',
  'KARLILIK_GOSTERGESI',
];

/** Nothing owed is nothing, whatever the equity; but no loss of capital may be none thanks to that profit alone. */
const restsOnProfit = ({ code, figure: { value } }: TaxRiskItem): boolean =>
  ON_PROFIT.includes(code) && value !== null && (code === 'SERMAYE_KAYBI' || !value.isZero());

/** What rests on a profit that isn't certain is an estimate, and says why. */
const withReason = (item: TaxRiskItem, reason: string): TaxRiskItem =>
  restsOnProfit(item)
    ? {
        ...item,
        message: `${item.message} ${reason}`,
        figure: { ...item.figure, status: 'tahmini', note: reason },
      }
    : item;

/**
 * The tested period without its sheet, which comes as `balanceSheet` here because it may be left
 * out and built from the lines.
 */
interface TaxRiskInput extends Omit<TestedPeriod, 'sheet'> {
  sisterAccounts?: TaxRiskContext['sisterAccounts'];
  /** The period's length; a whole year without one. */
  months?: number;
  /** Whether it ends with its fiscal year; a period without one does. */
  closesYear?: boolean;
  balanceSheet?: BalanceSheet;
  /** None where the trial balance allows no statement. */
  income?: IncomeStatement | null;
  /** The result that the analysis shows. */
  shown?: NetResult;
}

/**
 * Runs all the steps without a pause and returns the result itself; its parameters follow those of
 * the generator.
 */
export const runTaxRisk = (...of: Parameters<typeof taxRiskInSteps>) => atOnce(taxRiskInSteps(...of));

/**
 * `asOf` serves both as the day for which parameters are read and as the end of the period over
 * which partners' interest is computed.
 */
export function* taxRiskInSteps(
  input: TaxRiskInput,
  parameters: ParameterSet | null | undefined,
  asOf: string,
) {
  const { lines, openingLines, companyType, naceCode } = input;
  // The default for income applies only to undefined. A null is kept, as it says that the trial
  // balance allows no statement, and building one anyway would contradict the caller.
  const { balanceSheet: statement = buildBalanceSheet(lines), income = buildIncomeStatement(lines) } = input;
  // Empty opening lines count as none, even where an opening sheet was given.
  const openingSheet = openingLines?.length ? (input.openingSheet ?? buildBalanceSheet(openingLines)) : null;
  const printed = income ? { income, openingLines: openingLines ?? [] } : undefined;
  // A result handed in by the caller wins, so the risks rest on the same figure that the analysis
  // displays.
  const { shown = netResultFromBalance(statement, lines, printed) } = input;
  const netResult = statementTotals(statement, income, shown.value).netKar;
  // Where the profit can't be relied on, this carries the reason that is later added to the items
  // resting on it.
  const unsure = unsureProfitOf(lines, statement, input.uncosted);
  const reader = new ParameterReader(parameters, asOf);
  // When `shown` has a value, the reason prepared for a lacking result speaks of costs not yet
  // transferred; otherwise it is the figure's own note. The limits of TTK 376 are read without the
  // tax day, the other parameters with it.
  const items = yield* computeTaxRisks({
    lines,
    statement,
    netResult,
    netResultSource: shown.source,
    noResultReason: shown.value
      ? 'Dönem sonu maliyet aktarımı yapılmadığı için dönem net sonucu güvenilir değil. Maliyet kayıtları yapılmış mizanı yükleyin.'
      : (shown.figure.note ?? 'Dönem net sonucu mizandan türetilemedi.'),
    earlierResult:
      openingSheet && openingLines ? netResultFromBalance(openingSheet, openingLines).value : null,
    closesYear: input.closesYear ?? true,
    earlierCarriedVat: openingLines?.length ? vatCarriedBy(openingLines) : null,
    companyType,
    naceCode,
    sisterAccounts: input.sisterAccounts,
    partnerInterest: partnerInterestOf({
      lines,
      parameters: parameters ?? [],
      period: { months: input.months ?? FULL_YEAR_MONTHS, endDate: asOf },
      ledger: input.partnerYear,
      earlierBalances: input.earlierBalances,
    }),
    thinCap: thinCapOf({ ...input, openingSheet, sheet: statement }, reader),
    params: {
      ortuluSermayeKati: reader.decimal('ORTULU_SERMAYE_KATI', input.taxDay),
      fgkOrani: reader.decimal('FGK_KKEG_ORANI', input.taxDay),
      ttkYari: reader.decimal('TTK376_YARI_ESIK'),
      ttkUcteIki: reader.decimal('TTK376_UCTEIKI_ESIK'),
      supheliAlacakSiniri: reader.decimal(SUPHELI_ALACAK_SINIRI_KODU, input.taxDay),
    },
  });
  // Missing balances come first. An item replaced there is judged anew by the second pass; in the
  // reverse order the remark on the uncertain profit would be written and then thrown away with
  // the item.
  return {
    packVersion: TAX_RISK_PACK_VERSION,
    asOf,
    items: items
      .map((item) => (input.withoutBalances ? withoutBalances(item, input.withoutBalances) : item))
      .map((item) => (unsure ? withReason(item, unsure.reason) : item)),
    sources: TAX_RISK_SOURCES,
    disclaimers: TAX_RISK_DISCLAIMERS,
  };
}
