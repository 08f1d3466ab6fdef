/*
 * Turns the amounts kept in a run's snapshot into figures that carry their sources and say whether
 * they are exact, estimated or missing. snapshotValue makes that decision, and snapshotFigure
 * sends its answer on as a DTO. spreadFigures walks a fixed list of amounts, sets both periods
 * side by side and lowers an amount to an estimate when the statement line repeating it is one.
 * difference subtracts figures and carries their sources along.
 */
import {
  BASE_AMOUNTS,
  type BaseKey,
  isUnknownBalance,
  type RatioSnapshot,
} from '#shared/analiz/snapshot/amounts.ts';
import {
  COST_OF_SALES_ITEM_CODE,
  EQUITY_ITEM_CODE,
  NET_PROFIT_ITEM_CODE,
  PROFIT_BEFORE_TAX_ITEM_CODE,
} from '#shared/analiz/tablolar/item-codes.ts';
import type { ComparedLine } from '#shared/contracts/analiz/analiz-gorunum.ts';
import { propagate } from '#shared/money/combine.ts';
import { toMoney } from '#shared/money/decimal.ts';
import { type Figure, figure, missing } from '#shared/money/figure.ts';
import { capitalized } from '#shared/text/folding.ts';
import { type FigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';

/** What a run keeps of its period's amounts; older runs lack some, and a comparison may have no run at all. */
export type StoredSnapshot = Partial<RatioSnapshot> | null | undefined;

export const amountLabel = (key: BaseKey): string => capitalized(BASE_AMOUNTS[key]);

export function snapshotValue(snapshot: StoredSnapshot, key: BaseKey, label = amountLabel(key)): Figure {
  // An amount that is absent and one whose balance is unknown both end as missing, with the label
  // in the reason. The label has no effect on an amount that is there.
  const value = snapshot?.[key];
  return value && !isUnknownBalance(snapshot, key)
    ? figure(value, snapshot.sources?.[key], {
        unit: 'para',
        status: snapshot.estimatedKeys?.includes(key) ? 'tahmini' : 'kesin',
      })
    : missing(`${label} bu dönemde hesaplanamadı.`, [], [label], 'para');
}

export const snapshotFigure = (snapshot: StoredSnapshot, key: BaseKey, label?: string): FigureDto =>
  toFigureDto(snapshotValue(snapshot, key, label));

/** `a` less all the others; missing as soon as one of them is. */
export function difference(a: Figure, b: Figure, label: string, ...further: readonly Figure[]): Figure {
  const taken = [b, ...further];
  const sources = [a, ...taken].flatMap((part) => part.sources);
  // Once a part is missing the value stays empty for the rest of the loop: 100 less 30 and 20
  // gives 50, but 100 less 30 and a missing part gives no figure, not 70. A zero is a Decimal
  // object and therefore counts as present.
  let value = a.value;
  for (const part of taken) value = value && part.value && value.minus(part.value);
  return value
    ? figure(toMoney(value), sources, { unit: 'para', ...propagate([a, ...taken], true) })
    : missing(
        `${label} hesaplanamadı; bileşenlerden biri eksik.`,
        [...a.sources, ...b.sources],
        [label],
        'para',
      );
}

/**
 * The rows come out in this order.
 */
const SPREAD_KEYS = [
  'hazirDegerler',
  'menkulKiymetler',
  'ticariAlacak',
  'stoklar',
  'donen',
  'aktif',
  'kvyk',
  'uvyk',
  'finansalBorc',
  'ozkaynak',
  'netSales',
  'smm',
  'operatingProfit',
  'financeExpense',
  'profitBeforeTax',
  'netProfit',
] as const satisfies readonly BaseKey[];

/** The statement lines that may be estimates, by the amount that repeats them. */
const SPREAD_LINES: Partial<Record<BaseKey, string>> = {
  ozkaynak: EQUITY_ITEM_CODE,
  smm: COST_OF_SALES_ITEM_CODE,
  operatingProfit: 'GT.FAAL_KAR',
  financeExpense: 'GT.FIN_GIDER',
  profitBeforeTax: PROFIT_BEFORE_TAX_ITEM_CODE,
  netProfit: NET_PROFIT_ITEM_CODE,
};

/**
 * Certainty is only ever lowered, and the line's note comes along to explain it; a missing amount
 * stays missing.
 */
const asSureAs = (line: FigureDto | null | undefined, amount: FigureDto): FigureDto =>
  line?.status === 'tahmini' && amount.status === 'kesin'
    ? { ...amount, status: 'tahmini', note: line.note }
    : amount;

/** The amounts that a bank writes into its own form; those of the run beside it when there is one. */
export const spreadFigures = (
  current: StoredSnapshot,
  previous: StoredSnapshot,
  compared: boolean,
  lines: readonly ComparedLine[],
) =>
  SPREAD_KEYS.map((key) => {
    // A key without an entry in SPREAD_LINES, such as stoklar, looks for undefined, finds no line
    // and keeps its own status. If several lines share the code, the first one passed in decides.
    const line = lines.find(({ itemCode }) => itemCode === SPREAD_LINES[key]);
    return {
      key,
      label: amountLabel(key),
      current: asSureAs(line?.current, snapshotFigure(current, key)),
      previous: compared ? asSureAs(line?.previous, previousFigure(previous, key)) : null,
    };
  });

/**
 * An amount absent from the earlier snapshot gets a reason of its own, while one that is there but
 * unknown still goes through snapshotFigure.
 */
const previousFigure = (snapshot: StoredSnapshot, key: BaseKey): FigureDto =>
  snapshot?.[key]
    ? snapshotFigure(snapshot, key)
    : toFigureDto(missing('Önceki dönemde yok.', [], [], 'para'));
