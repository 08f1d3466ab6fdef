import { type Decimal, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import { periodMonthsOf } from '../../sirket/periods/period-length.ts';
import type { BalanceSheet } from '../tablolar/balance/balance-sheet.ts';
import { groupAmount, sectionTotal } from '../tablolar/balance/read.ts';
import { findGroup, groupItemCode } from '../tablolar/chart/groups.ts';
import { SECTION_ITEM_CODES, SECTION_LABELS, type Section } from '../tablolar/chart/sections.ts';
import { incomeLine } from '../tablolar/income/build.ts';
import type { IncomeStatement } from '../tablolar/income/income-statement.ts';
import type { ParsedMizanLine } from '../tablolar/lines/parsed-mizan.ts';
import { tabloRef } from '../tablolar/lines/source-refs.ts';
import { sumOf } from '../tablolar/lines/sums.ts';
import type { IncomeItemCode } from '../tablolar/templates/income.ts';
import type { BaseKey, RatioSnapshot } from './amounts.ts';
import { dayRatioBases } from './day-bases.ts';

/** An amount with what it is made of. */
interface Part<Value extends Decimal | null = Decimal> {
  value: Value;
  sources: readonly SourceRef[];
  estimated?: boolean;
}

const NONE: Part<null> = { value: null, sources: [] };

interface SnapshotOptions {
  netProfitSources?: readonly SourceRef[];
  isNetProfitEstimated?: boolean;
  periodMonths?: number | null;
  /** The trial balance, for the exact bases of the day ratios. */
  lines?: readonly ParsedMizanLine[];
}

export function snapshotFromStatements(
  sheet: BalanceSheet,
  income: IncomeStatement | null,
  netProfit: Decimal | null,
  { netProfitSources = [], isNetProfitEstimated = false, periodMonths, lines }: SnapshotOptions = {},
): RatioSnapshot {
  const sources: Partial<Record<BaseKey, readonly SourceRef[]>> = {};
  const estimatedKeys: BaseKey[] = [];
  const amount = <Value extends Decimal | null>(key: BaseKey, part: Part<Value>): Value => {
    sources[key] = part.sources;
    if (part.estimated) estimatedKeys.push(key);
    return part.value;
  };
  // A profit without its costs would pass for a real one wherever the snapshot is read.
  const reliable = income?.netProfitReliable ? income : null;
  const days = lines && dayRatioBases(lines);
  return {
    donen: amount('donen', sectionPart(sheet, 'DONEN')),
    kvyk: amount('kvyk', sectionPart(sheet, 'KVYK')),
    uvyk: amount('uvyk', sectionPart(sheet, 'UVYK')),
    aktif: amount('aktif', { value: sheet.totalAssets, sources: sheet.totalAssetsFigure.sources }),
    ozkaynak: amount('ozkaynak', sectionPart(sheet, 'OZKAYNAK')),
    hazirDegerler: amount('hazirDegerler', groupsPart(sheet, '10')),
    menkulKiymetler: amount('menkulKiymetler', groupsPart(sheet, '11')),
    finansalBorc: amount('finansalBorc', groupsPart(sheet, '30', '40')),
    ticariAlacak: amount('ticariAlacak', groupsPart(sheet, '12')),
    stoklar: amount('stoklar', groupsPart(sheet, '15')),
    dsoAlacak: amount('dsoAlacak', days?.receivables ?? NONE),
    dioStok: amount('dioStok', days?.inventory ?? groupsPart(sheet, '15')),
    dpoBorc: amount('dpoBorc', days?.payables ?? groupsPart(sheet, '32')),
    netSales: amount('netSales', incomePart(income, 'GT.NET_SATIS')),
    smm: amount('smm', costOfSalesPart(income)),
    operatingProfit: amount('operatingProfit', incomePart(reliable, 'GT.FAAL_KAR')),
    profitBeforeTax: amount('profitBeforeTax', incomePart(reliable, 'GT.DONEM_KARI')),
    financeExpense: amount('financeExpense', financePart(income)),
    netProfit: amount('netProfit', {
      value: netProfit,
      sources: netProfitSources,
      estimated: isNetProfitEstimated,
    }),
    periodMonths: periodMonthsOf(periodMonths),
    sources,
    estimatedKeys,
  };
}

function sectionPart(sheet: BalanceSheet, section: Section): Part {
  const value = sectionTotal(sheet, section);
  return { value, sources: [tabloRef(SECTION_ITEM_CODES[section], SECTION_LABELS[section], value)] };
}

function groupsPart(sheet: BalanceSheet, ...codes: readonly string[]): Part {
  const parts = codes.flatMap((code) => {
    const group = findGroup(code);
    return group ? [{ ...group, amount: groupAmount(sheet, group.section, code) }] : [];
  });
  return {
    value: sumOf(parts, (part) => part.amount),
    sources: parts
      .filter((part) => !part.amount.isZero())
      .map((part) =>
        tabloRef(groupItemCode(part.section, part.code), `${part.code} ${part.name}`, part.amount),
      ),
  };
}

function incomePart(income: IncomeStatement | null, itemCode: IncomeItemCode): Part<Decimal | null> {
  const line = income?.available ? incomeLine(income, itemCode) : undefined;
  if (!line) return NONE;
  return {
    value: line.amount,
    sources: [tabloRef(itemCode, line.label, line.amount)],
    estimated: line.figure.status === 'tahmini',
  };
}

function costPart(income: IncomeStatement | null, itemCode: IncomeItemCode): Part<Decimal | null> {
  const { value, ...part } = incomePart(income, itemCode);
  return { ...part, value: value && ZERO.minus(value) };
}

/** Whether books that keep costs by their kind still hold some there: nothing tells yet to which line they belong. */
const holdsByKind = (income: IncomeStatement | null, account: string) =>
  income?.unreflectedAllocation.some(
    ({ target, accounts }) => target === 'DIGER' && accounts.some((code) => code.startsWith(account)),
  );

/** That of a few months alone would make stock lie long and margins high. */
function costOfSalesPart(income: IncomeStatement | null): Part<Decimal | null> {
  const cost = costPart(income, 'GT.SMM');
  const isPart = cost.value?.isZero() ? holdsByKind(income, '79') : income?.periodicInventory;
  return isPart ? NONE : cost;
}

/** Interest stands on 797 until they close: the statement has but a part of it. */
const financePart = (income: IncomeStatement | null): Part<Decimal | null> =>
  holdsByKind(income, '797') ? NONE : costPart(income, 'GT.FIN_GIDER');

/** What trade on credit ties up: receivables and stock that the suppliers don't finance. */
export const tradeNeedKeys = ({ dsoAlacak }: Pick<RatioSnapshot, 'dsoAlacak'>) => ({
  added: [dsoAlacak ? 'dsoAlacak' : 'ticariAlacak', 'dioStok'] as const,
  taken: ['dpoBorc'] as const,
});

type SalesAndStock = Readonly<Partial<Record<'netSales' | 'smm' | 'stoklar', Decimal | null>>>;

/** Sales out of stock for which no cost was booked: the profits are far too high. */
export const lacksCostOfSales = ({ netSales, smm, stoklar }: SalesAndStock): boolean =>
  Boolean(netSales?.greaterThan(0) && smm?.isZero() && stoklar?.greaterThan(0));

type PeriodProfits = SalesAndStock &
  Readonly<Partial<Record<'operatingProfit' | 'profitBeforeTax' | 'netProfit', Decimal | null>>>;

/** Sales without an operating profit: the period's costs were never carried to its result. */
const withholdsProfits = ({ netSales, operatingProfit }: PeriodProfits): boolean =>
  Boolean(netSales && !operatingProfit);

/** The tax of a profit is booked when the year closes. */
export const isUntaxed = ({ netProfit, profitBeforeTax }: PeriodProfits): boolean =>
  Boolean(netProfit?.greaterThan(0) && profitBeforeTax?.lessThanOrEqualTo(netProfit));

/** Why a profit of one period is another measure than that of the other; none when both can be compared. */
export function profitObstacle(
  now: PeriodProfits,
  before: PeriodProfits,
  profit: 'net' | 'beforeTax' = 'net',
): string | null {
  const periods = [now, before];
  if (periods.some((period) => lacksCostOfSales(period) || withholdsProfits(period)))
    return 'dönemlerden birinde satışların maliyeti kaydedilmediği için kârlar karşılaştırılamaz';
  // Until then the same profit looks higher than last year's.
  return profit === 'net' &&
    periods.every(({ netProfit }) => netProfit?.greaterThan(0)) &&
    isUntaxed(now) !== isUntaxed(before)
    ? 'vergi karşılığı dönemlerden yalnız birinde kayıtlı olduğu için net kârlar karşılaştırılamaz'
    : null;
}
