/*
 * Builds four supplementary tables from their templates: cash flow, fund flow, profit distribution
 * and cost of sales. Each builder hands table a function that turns a template row into a table
 * row, and in three of them the row's bridge helps decide where the amount comes from: the cash
 * group of a balance sheet, an income statement item or one account of it. A cell ends as a
 * figure, as null where there is nothing to show, or as a waiting figure with a reason. One
 * waiting row makes the whole table unavailable.
 */
import { toMoney, ZERO } from '../../../money/decimal.ts';
import type { Defined } from '../../../money/defined.ts';
import { type Figure, figure } from '../../../money/figure.ts';
import {
  CASH_GROUP_ITEM_CODE,
  COST_OF_SALES_ITEM_CODE,
  PROFIT_BEFORE_TAX_ITEM_CODE,
  TAX_PROVISION_ITEM_CODE,
} from '../item-codes.ts';
import { accountSlices } from '../lines/account-slices.ts';
import { tabloRef } from '../lines/source-refs.ts';
import { MSUGT_CASHFLOW_TEMPLATE } from '../templates/cash-flow.ts';
import { MSUGT_COST_OF_SALES_TEMPLATE } from '../templates/cost-of-sales.ts';
import { MSUGT_FUND_FLOW_TEMPLATE } from '../templates/fund-flow.ts';
import { MSUGT_PROFIT_DISTRIBUTION_TEMPLATE } from '../templates/profit-distribution.ts';
import type { StatementTemplateRow, TemplateBridge } from '../templates/row.ts';
import { TEKDUZEN_REASONS, type TekduzenReason } from './reasons.ts';
import {
  type FormalTable,
  type FormalTableRow,
  indexLines,
  type LineIndex,
  lineFigure,
  presentMain,
  row,
  type StoredLines,
  waiting,
} from './row.ts';

const accountList = new Intl.ListFormat('tr');

type Template = Defined<readonly StatementTemplateRow[]>;

/** Most of these tables need more than balances: an amount that can't be given says what it waits for. */
function table(
  head: Pick<FormalTable, 'code' | 'title'>,
  { value, basis }: Template,
  reason: TekduzenReason,
  rowOf: (template: StatementTemplateRow) => FormalTableRow,
): FormalTable {
  const rows = value.map(rowOf);
  // Null passes this check, so an empty cell does not make a table unavailable; a figure with the
  // status eksik does.
  const available = rows.every(({ current }) => current?.status !== 'eksik');
  return { ...head, basis, available, reason: available ? null : TEKDUZEN_REASONS[reason], rows, notes: [] };
}

const plainRow = (template: StatementTemplateRow, current: Figure | null, header = false): FormalTableRow => {
  const { key, code, label, kind, depth, deduction, bridge } = template;
  return row({ key, code, label, kind, depth, deduction, header, bridge: bridgeCode(bridge), current });
};

function bridgeCode(bridge: TemplateBridge | null): string | null {
  if (!bridge) return null;
  if (bridge.type === 'gelir') return bridge.itemCode;
  // The remaining bridge types, such as onceki-nakit and nakit-degisimi, concern cash and share
  // the cash group.
  return bridge.type === 'gelir-hesap' ? bridge.account : CASH_GROUP_ITEM_CODE;
}

/** Opening and closing cash from two balance sheets; the receipts and payments between them are unknown. */
export function buildMsugtCashflow(
  balanceCurrent: StoredLines,
  balancePrevious: StoredLines | null,
): FormalTable {
  const closing = lineFigure(indexLines(balanceCurrent), CASH_GROUP_ITEM_CODE);
  const opening = lineFigure(indexLines(balancePrevious), CASH_GROUP_ITEM_CODE);
  const cashValue = (bridge: TemplateBridge | null): Figure | null => {
    // Closing cash needs no previous period, so it is answered before the check for one.
    if (bridge?.type === 'cari-nakit') return presentMain(closing);
    if (bridge?.type !== 'onceki-nakit' && bridge?.type !== 'nakit-degisimi')
      return waiting(TEKDUZEN_REASONS.cashLine);
    // Must come before opening is used: without a previous balance sheet there is no opening line,
    // and cashChange would take that for zero and report the whole closing cash as the change.
    if (!balancePrevious) return waiting(TEKDUZEN_REASONS.previousMissing);
    return bridge.type === 'onceki-nakit' ? presentMain(opening) : cashChange(closing, opening);
  };
  return table(
    { code: 'nakit', title: 'Nakit Akım Tablosu' },
    MSUGT_CASHFLOW_TEMPLATE,
    'cashflow',
    (template) => plainRow(template, cashValue(template.bridge)),
  );
}

/** A balance sheet without a cash line has no cash; a line without a value is unknown. */
function cashChange(closing: Figure | undefined, opening: Figure | undefined): Figure {
  // The strict comparison tells two cases apart: an absent line gives undefined and goes on as
  // zero, a line with a null value stops here.
  if (closing?.value === null || opening?.value === null)
    return waiting('Dönem başı veya dönem sonu nakit mevcudu bilinmediği için nakit değişimi yazılamadı.');
  const now = closing?.value ?? ZERO;
  const before = opening?.value ?? ZERO;
  // The opening amount is negated so that the sources add up to the result: 340 and -50 for a
  // change of 290.
  const sources = [
    tabloRef(CASH_GROUP_ITEM_CODE, 'Dönem sonu A. Hazır Değerler (cari dönem bilançosu)', now),
    tabloRef(
      CASH_GROUP_ITEM_CODE,
      'Dönem başı A. Hazır Değerler (önceki dönem bilançosu)',
      ZERO.minus(before),
    ),
  ];
  const note = 'Dönem sonu nakit mevcudu (D) ile dönem başı nakit mevcudu (A) arasındaki fark.';
  return figure(toMoney(now.minus(before)), sources, { unit: 'para', note });
}

export const buildMsugtFundFlow = (): FormalTable =>
  table({ code: 'fon', title: 'Fon Akım Tablosu' }, MSUGT_FUND_FLOW_TEMPLATE, 'fundFlow', (template) =>
    plainRow(template, waiting(TEKDUZEN_REASONS.fundLine)),
  );

const HEADINGS = ['A', 'B'];

export function buildMsugtProfitDistribution(income: StoredLines | null): FormalTable {
  const index = indexLines(income);
  const head = { code: 'kar', title: 'Kâr Dağıtım Tablosu' } as const;
  const distribution = table(head, MSUGT_PROFIT_DISTRIBUTION_TEMPLATE, 'profitDistribution', (template) =>
    plainRow(
      template,
      incomeValue(template, index, TEKDUZEN_REASONS.distributionLine),
      HEADINGS.includes(template.key),
    ),
  );
  // Both lines must exist with a value: a missing tax line gives undefined and leaves the reason
  // as it is. A profit of 100 with a tax of 0 adds the sentence, with a tax of 25 it does not.
  const isUntaxed =
    lineFigure(index, PROFIT_BEFORE_TAX_ITEM_CODE)?.value?.greaterThan(0) &&
    lineFigure(index, TAX_PROVISION_ITEM_CODE)?.value?.isZero();
  return isUntaxed
    ? { ...distribution, reason: `${TEKDUZEN_REASONS.profitDistribution} ${UNTAXED_PROFIT}` }
    : distribution;
}

const UNTAXED_PROFIT =
  'Vergi karşılığı (691) henüz kaydedilmemiş: yazılan net dönem kârından vergi düşülmedi, dağıtıma esas alınmaz.';

/** The cost of goods that were bought, of services and of other sales. */
const TRADED = ['621', '622', '623'];

/** Under which group of accounts each cost of production stands. */
const PRODUCTION: Readonly<Record<string, string>> = { A: '71', B: '72', C: '73' };

/**
 * `open` names the production accounts that the trial balance shows with a balance, `carried` has what those of a group carried
 * over in the period.
 */
export function buildMsugtCostOfSales(
  income: StoredLines | null,
  open: readonly string[] = [],
  carried: ReadonlyMap<string, Figure> = new Map(),
): FormalTable {
  const index = indexLines(income);
  // This text reaches the rows without an income bridge, through incomeValue.
  const reason = open.length
    ? `${TEKDUZEN_REASONS.costLine} Mizandaki ${open.join(', ')} bakiyesi dönemin toplam gideridir; stokta kalan ile satılanı ayırmaz.`
    : TEKDUZEN_REASONS.costLine;
  const head = { code: 'smm', title: 'Satışların Maliyeti Tablosu' } as const;
  // They may also be production accounts that are still open.
  const from = [...slicesOf(index, COST_OF_SALES_ITEM_CODE).values()].flatMap(
    ({ code, figure: { value } }) => (value?.isZero() ? [] : code),
  );
  // Of a trader no cost of production is awaited.
  const trades = from.length > 0 && from.every((account) => TRADED.includes(account)) && !open.length;
  // A figure carried for the row's production group wins. Otherwise a trader's rows without an
  // income bridge are null, and the rest go through incomeValue. With 621 alone the production
  // rows stay empty and don't hold back the table; with 710 they wait.
  const costs = table(head, MSUGT_COST_OF_SALES_TEMPLATE, 'costOfSales', (template) =>
    plainRow(
      template,
      carried.get(PRODUCTION[template.key] ?? '') ??
        (trades && !fromIncome(template) ? null : incomeValue(template, index, reason)),
    ),
  );
  // The accounts are named when the table is unavailable and at least one was found. Those with a
  // value of zero were left out of from, those with a null value were not.
  return costs.available || !from.length
    ? costs
    : {
        ...costs,
        reason: `${TEKDUZEN_REASONS.costOfSales} Satılanın maliyeti ${accountList.format(from)} ${from.length > 1 ? 'hesaplarından' : 'hesabından'} yazıldı.`,
      };
}

/** What each main account contributes to the item. */
const slicesOf = (income: LineIndex, itemCode: string) =>
  accountSlices((income.get(itemCode) ?? []).map((line) => line.figure));

const fromIncome = ({ bridge }: StatementTemplateRow): boolean =>
  bridge?.type === 'gelir' || bridge?.type === 'gelir-hesap';

/** The value of a row that the income statement may give. */
function incomeValue({ bridge }: StatementTemplateRow, income: LineIndex, lineReason: string): Figure | null {
  // The order matters: a row without an income bridge keeps its own reason even when there is no
  // income statement at all.
  if (bridge?.type !== 'gelir' && bridge?.type !== 'gelir-hesap') return waiting(lineReason);
  if (!income.size) return waiting(TEKDUZEN_REASONS.incomeMissingForExtra);
  if (bridge.type === 'gelir') return presentMain(lineFigure(income, bridge.itemCode));
  // Null means that the account adds nothing to the item, and unlike a waiting figure it does not
  // hold back the table.
  return slicesOf(income, bridge.itemCode).get(bridge.account)?.figure ?? null;
}
