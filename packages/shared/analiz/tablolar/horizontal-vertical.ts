/*
 * Compares the stored balance sheet and income statement of two periods line by line. Both
 * statements go through the same row builder, which merges the item order of the two periods,
 * looks amounts up by item code, and derives the change and the share in a base total. The caller
 * of that builder picks the base and afterwards blanks changes that would mislead, because of tax
 * or unequal period lengths, while the shares stay. Null means unknown throughout and is kept
 * apart from a real zero.
 */
import { type Decimal, toMoney, toRatio, ZERO } from '../../money/decimal.ts';
import { taxObstacle } from '../snapshot/tax-obstacle.ts';
import { withOneResult } from './balance/period-result.ts';
import { indexLines, lineFigure, type StoredLines, type StoredStatementLine } from './formal/row.ts';
import { BALANCE_NET_PROFIT_ITEM_CODE, NET_PROFIT_ITEM_CODE, TOTAL_ITEM_CODES } from './item-codes.ts';

type StatementName = 'bilanco' | 'gelir';

/** An item in two periods: its change, and its share in the total against which it is measured. */
export interface AnalysisRow extends Pick<StoredStatementLine, 'itemCode' | 'label' | 'level' | 'isTotal'> {
  statement: StatementName;
  previous: Decimal | null;
  current: Decimal | null;
  difference: Decimal | null;
  /** As a fraction of the previous amount without its sign. */
  changePct: Decimal | null;
  sharePrev: Decimal | null;
  shareCurr: Decimal | null;
  /**
   * The current share minus the previous one, still as a fraction: 0.30 after 0.25 gives 0.05.
   */
  sharePts: Decimal | null;
}

export interface HorizontalVertical {
  /**
   * Follows the previous balance sheet alone; it can be true while the previous income statement
   * is missing.
   */
  hasPrevious: boolean;
  balance: AnalysisRow[];
  income: AnalysisRow[];
  notes: string[];
}

export interface HorizontalVerticalInput {
  currentBalance: StoredLines;
  currentIncome: StoredLines;
  previousBalance: StoredLines | null;
  previousIncome: StoredLines | null;
  /** The two periods have the same length; otherwise only the shares of the income statement compare. */
  sameLength?: boolean;
}

const { assets: ASSETS, liabilitiesEquity: SOURCES } = TOTAL_ITEM_CODES;

export function buildHorizontalVertical(input: HorizontalVerticalInput): HorizontalVertical {
  // An empty list counts as no statement, so its items come out unknown instead of zero. Both
  // periods pass through withOneResult, which keeps their result rows comparable.
  const previousBalance = input.previousBalance?.length ? withOneResult(input.previousBalance) : null;
  // A previous income statement without its balance sheet is dropped, so the income rows then show
  // no change either.
  const previousIncome = previousBalance && input.previousIncome?.length ? input.previousIncome : null;
  const { sameLength = true } = input;
  // Codes that start with the code of the liabilities and equity total are measured against that
  // total, all others against total assets.
  const baseOf = (itemCode: string) => (itemCode.startsWith(SOURCES) ? SOURCES : ASSETS);
  const withoutChange = (row: AnalysisRow) => ({ ...row, difference: null, changePct: null });
  const balance = buildRows('bilanco', withOneResult(input.currentBalance), previousBalance, baseOf);
  // Asked per item code below: a truthy answer blanks the change of that row, and the answer for
  // net profit doubles as the note shown to the user.
  const obstacle = taxObstacle(amountsOf(input.currentIncome), amountsOf(previousIncome));
  const income = buildRows('gelir', input.currentIncome, previousIncome, () => 'GT.NET_SATIS').map((row) =>
    obstacle(row.itemCode) ? withoutChange(row) : row,
  );
  const taxNote = obstacle(NET_PROFIT_ITEM_CODE);
  return {
    hasPrevious: previousBalance !== null,
    balance: sameLength
      ? balance
      : balance.map((row) => (row.itemCode === BALANCE_NET_PROFIT_ITEM_CODE ? withoutChange(row) : row)),
    income: sameLength ? income : income.map(withoutChange),
    notes: [
      ...(previousBalance
        ? []
        : [
            'Önceki dönem verisi olmadığı için yatay analiz sütunları (fark ve değişim) boştur; dikey paylar yalnız cari dönem için gösterilir.',
          ]),
      ...incomeNotes(input.currentIncome, previousBalance, previousIncome),
      ...(previousIncome && !sameLength
        ? [
            'Önceki dönem farklı uzunlukta olduğu için gelir tablosunun ve bilançodaki dönem sonucunun fark ve değişim sütunları boştur; dikey paylar karşılaştırılabilir.',
          ]
        : []),
      ...(taxNote && sameLength ? [taxNote] : []),
      'Yatay değişim önceki dönemin mutlak değerine bölünür; önceki değer sıfırsa yüzde hesaplanmaz. Dikey pay bilançoda aktif (pasif tarafında pasif) toplamına, gelir tablosunda net satışlara göredir.',
    ],
  };
}

function incomeNotes(
  income: StoredLines,
  previousBalance: StoredLines | null,
  previousIncome: StoredLines | null,
): string[] {
  if (!income.length) return ['Gelir tablosu üretilmediği için (kesin mizan) gelir tablosu görünümü boştur.'];
  return previousBalance && !previousIncome
    ? ['Önceki dönemde gelir tablosu üretilmediği için gelir tablosunun yatay sütunları boştur.']
    : [];
}

/**
 * The base is looked up separately in each period, so a share is never measured against the other
 * period's total. Label, level and total flag come from the current line where both periods have
 * the item.
 */
export function buildRows(
  statement: StatementName,
  current: StoredLines,
  previous: StoredLines | null,
  baseOf: (itemCode: string) => string,
): AnalysisRow[] {
  const now = amountsOf(current);
  const before = amountsOf(previous);
  return mergeOrder(current, previous ?? []).map(({ itemCode, label, level, isTotal }) => {
    const base = baseOf(itemCode);
    const amount = now(itemCode);
    const earlier = before(itemCode);
    // A Decimal is an object and so truthy even at zero: these checks stop at null only, and a
    // fall from 100 to 0 still gives -100.
    const difference = amount && earlier && toMoney(amount.minus(earlier));
    const shareCurr = share(amount, now(base));
    const sharePrev = share(earlier, before(base));
    return {
      statement,
      itemCode,
      label,
      level,
      isTotal,
      previous: earlier,
      current: amount,
      difference,
      changePct: share(difference, earlier?.abs() ?? null),
      sharePrev,
      shareCurr,
      sharePts: shareCurr && sharePrev && toRatio(shareCurr.minus(sharePrev)),
    };
  });
}

/** An item that a statement leaves out is zero in it; without a statement nothing is known. */
const amountsOf = (lines: StoredLines | null) => {
  const index = indexLines(lines);
  // An item new this period has an earlier amount of zero, so its difference is the whole amount,
  // while its percentage stays null because the divisor is zero. Lines that share a code are added
  // up by lineFigure.
  return (itemCode: string): Decimal | null =>
    lines?.length && !index.has(itemCode) ? ZERO : (lineFigure(index, itemCode)?.value ?? null);
};

/**
 * Also serves the percentage change, with the absolute earlier amount as the whole: from -200 to
 * -100 the difference is 100, and 100 / 200 gives 0.5, an improvement with a plus sign.
 */
const share = (part: Decimal | null, whole: Decimal | null): Decimal | null =>
  part && whole && !whole.isZero() ? toRatio(part.dividedBy(whole)) : null;

type PlacedLine = Pick<StoredStatementLine, 'itemCode' | 'sourceGroup'>;

/** Every item once; one that only the other statement has stands where it stood there, groups by their codes. */
export function mergeOrder<Line extends PlacedLine>(
  current: readonly Line[],
  other: readonly Line[],
  keyOf: (line: Line) => string = ({ itemCode }) => itemCode,
): Line[] {
  const merged: Line[] = [];
  const placeOf = (wanted: Line | undefined) =>
    wanted ? merged.findIndex((line) => keyOf(line) === keyOf(wanted)) : -1;
  // A repeated key keeps its first line only; the amounts are read by code elsewhere, so nothing
  // is lost from them.
  for (const line of current) if (placeOf(line) < 0) merged.push(line);
  for (const [index, line] of other.entries()) {
    if (placeOf(line) >= 0) continue;
    // The preceding line of the other statement is already merged by now, found or inserted in an
    // earlier turn. The first line has none: -1 + 1 puts it at the front.
    let place = placeOf(other[index - 1]) + 1;
    // With groups 10, 11, 15 here and 10, 12 there, 12 starts behind 10, steps over 11 and lands
    // before 15.
    while (isEarlierGroup(merged[place], line)) place++;
    merged.splice(place, 0, line);
  }
  return merged;
}

/**
 * Codes compare as text, and a line without a source group, or the end of the list, stops the
 * search.
 */
const isEarlierGroup = (line: PlacedLine | undefined, other: PlacedLine): boolean =>
  Boolean(line?.sourceGroup && other.sourceGroup && line.sourceGroup < other.sourceGroup);
