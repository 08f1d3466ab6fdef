/*
 * Sets a target company against its peers: works out the target's own multiples, condenses those
 * of the peers into statistics, and applies these to the target's totals to reach implied equity
 * values. evaluateMultiples checks the target first and stops with failed figures on an error.
 * Otherwise statisticsOf feeds impliedBy, whose output splits into a table row and a range, and
 * summaryOf joins the ranges with a DCF and the market value. A missing base, net debt or share
 * count leads to a figure with a reason, not to an error.
 */
import { Decimal, toMoney } from '../../../money/decimal.ts';
import { src } from '../../../money/source-ref.ts';
import { calcSource, failedFigure, figureOr, numberText, type Sources, total } from '../figures.ts';
import { PEER_MULTIPLE_LABELS, PEER_MULTIPLES, type PeerMultiple, type RANGE_KINDS } from '../kinds.ts';
import { positiveOrNone, quotient } from '../readers.ts';
import { YATIRIM_DISCLAIMER } from '../settings.ts';

type PerShare = 'price' | 'earningsPerShare' | 'bookValuePerShare' | 'salesPerShare' | 'dividendPerShare';
type Totals = 'enterpriseValue' | 'ebitda' | 'sales' | 'netIncome' | 'bookValue' | 'netDebt';
/**
 * Null stands for a value not entered. epsGrowth is a fraction, 0.15 for 15%. Keeping everything
 * in one flat record lets evaluateMultiples test for an empty target by looping over the values.
 */
export type Target = Record<PerShare | Totals | 'epsGrowth' | 'shares', Decimal | null>;

/**
 * A multiple may be null, zero or negative here. Such a peer stays in the returned list, but that
 * multiple does not enter the statistics.
 */
export type Peer = Record<PeerMultiple, Decimal | null> & {
  name: string;
  source: string;
  date: string | null;
};

export interface DcfSummary {
  label: string;
  equityValue: Decimal;
  low: Decimal | null;
  high: Decimal | null;
}

export interface MultiplesInput {
  target: Target;
  peers: readonly Peer[];
  dcf: DcfSummary | null;
  sources: Sources;
}

/** The total that each multiple values; a multiple of the firm's value still holds the debt. */
const BASES = {
  pe: { base: 'netIncome', label: 'Net kâr', lowered: 'net kâr', ofFirm: false },
  evEbitda: { base: 'ebitda', label: 'FAVÖK', lowered: 'FAVÖK', ofFirm: true },
  evSales: { base: 'sales', label: 'Satış', lowered: 'satış', ofFirm: true },
  pb: { base: 'bookValue', label: 'Defter değeri', lowered: 'defter değeri', ofFirm: false },
  ps: { base: 'sales', label: 'Satış', lowered: 'satış', ofFirm: false },
} as const;

/**
 * PEG takes growth in points, hence the factor of 100: a P/E of 30 with growth of 0.15 is 30 ÷ 15
 * = 2. P/E is computed first because PEG divides it.
 */
export function computeMultiples(target: Target) {
  const { price, enterpriseValue, ebitda } = target;
  const priceToEarnings = quotient(price, target.earningsPerShare);
  return {
    priceToEarnings,
    evToEbitda: quotient(enterpriseValue, ebitda),
    priceToBook: quotient(price, target.bookValuePerShare),
    evToSales: quotient(enterpriseValue, target.sales),
    priceToSales: quotient(price, target.salesPerShare),
    dividendYield: quotient(target.dividendPerShare, price),
    peg: quotient(priceToEarnings, target.epsGrowth?.times(100) ?? null),
    netDebtToEbitda: quotient(target.netDebt, ebitda),
  };
}

/**
 * A single input error fails the whole set, so this has to run after the checks have filled the
 * error list. Names are typed against the keys of computeMultiples, and a misspelt one does not
 * compile.
 */
function multipleFigures(target: Target, sources: Sources, errors: readonly string[]) {
  const values = computeMultiples(target);
  const of = (name: keyof typeof values, over: string, under: string, unit: 'kat' | 'yuzde' = 'kat') =>
    errors.length
      ? failedFigure(errors, unit)
      : figureOr(
          unit,
          values[name],
          sources,
          `${over} ÷ ${under}.`,
          `${over} ve sıfırdan büyük ${under} gerekir.`,
        );
  return {
    priceToEarnings: of('priceToEarnings', 'Hisse fiyatı', 'hisse başına kâr'),
    evToEbitda: of('evToEbitda', 'Firma değeri', 'FAVÖK'),
    priceToBook: of('priceToBook', 'Hisse fiyatı', 'hisse başına defter değeri'),
    evToSales: of('evToSales', 'Firma değeri', 'satış'),
    priceToSales: of('priceToSales', 'Hisse fiyatı', 'hisse başına satış'),
    dividendYield: of('dividendYield', 'Hisse başına temettü', 'hisse fiyatı', 'yuzde'),
    peg: of('peg', 'F/K', 'kâr büyümesi (puan)'),
    netDebtToEbitda: of('netDebtToEbitda', 'Net borç', 'FAVÖK'),
  };
}

/**
 * Takes the one or two middle values and averages them. Five values slice from index 2 to 3, one
 * item; four slice from 1 to 3, two items. An empty list would divide by zero, so callers check
 * for values first.
 */
function medianOf(values: readonly Decimal[]): Decimal {
  const sorted = values.toSorted((a, b) => a.comparedTo(b));
  const middle = sorted.slice(Math.floor((sorted.length - 1) / 2), Math.floor(sorted.length / 2) + 1);
  return total(middle).dividedBy(middle.length);
}

/** Of the multiples above zero; none for a multiple that no peer has. */
const statisticsOf = (peers: readonly Peer[]) =>
  PEER_MULTIPLES.flatMap((key) => {
    const values = peers.flatMap((peer) => (peer[key]?.gt(0) ? peer[key] : []));
    // Returning an empty list makes flatMap drop the multiple, so it gets no statistic and no
    // implied value. It also keeps the median, mean, minimum and maximum from running on nothing.
    if (!values.length) return [];
    return {
      key,
      label: PEER_MULTIPLE_LABELS[key],
      count: values.length,
      median: medianOf(values),
      mean: total(values).dividedBy(values.length),
      min: Decimal.min(...values),
      max: Decimal.max(...values),
    };
  });

/**
 * One bar of the comparison, with nulls where no value could be derived. A single known value is
 * drawn with low, mid and high equal.
 */
export interface RangeRow {
  kind: (typeof RANGE_KINDS)[number];
  label: string;
  low: Decimal | null;
  mid: Decimal | null;
  high: Decimal | null;
}

function impliedBy(statistic: ReturnType<typeof statisticsOf>[number], target: Target, given: Sources) {
  const { key, label, median, mean, min, max } = statistic;
  const { ofFirm, lowered, ...about } = BASES[key];
  const base = target[about.base];
  // Zero for equity multiples, which need no debt deducted; for firm multiples a null net debt
  // stays null and blocks the value below.
  const debt = ofFirm ? target.netDebt : 0;
  // An EV/EBITDA of 8 on an EBITDA of 50 with net debt of 120 gives 8 × 50 − 120 = 280. The result
  // may be negative when debt exceeds the firm value.
  const valueAt = (multiple: Decimal) =>
    base?.gt(0) && debt !== null ? toMoney(multiple.times(base).minus(debt)) : null;
  const sources = [...given, calcSource(`carpan-${key}`, `Emsal ${label} × hedef ${about.label}`)];
  // Starts from the debt reason and lets a base problem replace it, so a target lacking both is
  // told about the base first. A zero base is a truthy Decimal and falls to the second branch.
  let reason = 'FD çarpanından özkaynak değerine inmek için net borç gerekir.';
  if (!base) reason = `${label} ile değer için hedefin ${lowered} tutarı gerekir.`;
  else if (base.lte(0))
    reason = `Hedefin ${lowered} tutarı pozitif olmadığı için ${label} ile değer bulunamaz.`;
  const by = (multiple: Decimal, name: string) =>
    figureOr(
      'para',
      valueAt(multiple),
      sources,
      `Emsal ${name} ${numberText(multiple)} × ${lowered}${ofFirm ? ' − net borç' : ''}.`,
      reason,
    );
  // The ends come from the lowest and highest peer multiple, the middle from the median; the mean
  // appears only in the row.
  const range: RangeRow = {
    kind: 'carpan',
    label,
    low: valueAt(min),
    mid: valueAt(median),
    high: valueAt(max),
  };
  // The per-share figure divides the median value already held in the range, so both views rest on
  // the same amount.
  const row = {
    key,
    label,
    base: base && toMoney(base),
    baseLabel: about.label,
    byMedian: by(median, 'medyanı'),
    byMean: by(mean, 'ortalaması'),
    perShareMedian: figureOr(
      'pay',
      quotient(range.mid, target.shares),
      sources,
      'İma edilen özkaynak değeri ÷ pay sayısı.',
      'Pay başına değer için pay sayısı gerekir.',
    ),
  };
  return { row, range };
}

function summaryOf(
  ranges: readonly RangeRow[],
  dcf: DcfSummary | null,
  marketCap: Decimal | null,
): RangeRow[] {
  // Drops ranges without a value. filter returns a new array, so the pushes below do not alter the
  // caller's list.
  const summary = ranges.filter(({ mid }) => mid);
  const medians = ranges.flatMap(({ mid }) => mid ?? []);
  if (medians.length) {
    // The overall bar spans the medians, not the peers' extremes: medians of 280, 300 and 350 give
    // low 280, mid 300 and high 350.
    const [low, high] = [Decimal.min(...medians), Decimal.max(...medians)];
    summary.push({ kind: 'genel', label: 'Çarpan medyanları', low, mid: toMoney(medianOf(medians)), high });
  }
  if (dcf) {
    const { label, equityValue: mid, low, high } = dcf;
    // A DCF without a low or high falls back to its equity value on that side.
    summary.push({ kind: 'dcf', label: `DCF: ${label}`, low: low ?? mid, mid, high: high ?? mid });
  }
  if (marketCap)
    summary.push({ kind: 'piyasa', label: 'Piyasa değeri', low: marketCap, mid: marketCap, high: marketCap });
  return summary;
}

export function evaluateMultiples({ target, peers, dcf, sources: accepted }: MultiplesInput) {
  const errors: string[] = [];
  const price = positiveOrNone(errors, target.price, 'Hisse fiyatı');
  const shares = positiveOrNone(errors, target.shares, 'Pay sayısı');
  if (target.dividendPerShare?.lt(0)) errors.push('Hisse başına temettü negatif olamaz.');
  // Fails only if nothing at all was entered; a Decimal of zero is truthy and counts as entered.
  if (Object.values(target).every((value) => !value))
    errors.push('Hedef şirketin en az bir değeri girilmelidir.');
  const sources = [...accepted, calcSource('carpan', 'Hedef şirketin girilen değerleri')];
  // Built after the checks above, since multipleFigures chooses between failed and real figures by
  // the length of the error list. Both return paths spread it.
  const head = {
    errors,
    multiples: multipleFigures(target, sources, errors),
    disclaimer: YATIRIM_DISCLAIMER,
  };
  if (errors.length)
    return {
      ...head,
      marketCap: failedFigure(errors, 'para'),
      peers: [],
      statistics: [],
      implied: [],
      summary: [],
      notes: [],
    };

  // The position in the list numbers the source, so two peers of the same name still get different
  // keys.
  const peerSources = peers.map(({ name, source, date }, index) =>
    src('girdi', `emsal-${index + 1}`, `${name}: ${source}`, { date: date ?? undefined }),
  );
  const statistics = statisticsOf(peers);
  const implied = statistics.map((statistic) => impliedBy(statistic, target, [...accepted, ...peerSources]));
  // Null as soon as price or share count is missing, which also leaves the market bar out of the
  // summary.
  const marketCap = price && shares && toMoney(price.times(shares));
  // Mentions multiples that were given but are zero or below; a null one is passed over in
  // silence.
  const notes = peers.flatMap((peer) =>
    PEER_MULTIPLES.filter((key) => peer[key]?.lte(0)).map(
      (key) =>
        `${peer.name} emsalinin ${PEER_MULTIPLE_LABELS[key]} çarpanı pozitif olmadığı için hesaba katılmadı.`,
    ),
  );
  return {
    ...head,
    marketCap: figureOr(
      'para',
      marketCap,
      sources,
      'Hisse fiyatı × pay sayısı.',
      'Hisse fiyatı ve pay sayısı gerekir.',
    ),
    peers: [...peers],
    statistics,
    implied: implied.map(({ row }) => row),
    summary: summaryOf(
      implied.map(({ range }) => range),
      dcf,
      marketCap,
    ),
    notes,
  };
}
export type MultiplesResult = ReturnType<typeof evaluateMultiples>;
