/*
 * Reads the entered forecast, checks it, runs dcfCore and words the outcome as figures with their
 * formulas. readModel calls forecastYears, which calls readPath, and all of them add messages to
 * one errors array instead of throwing. They carry on with filler values after an error, so the
 * model may be used only when that array is empty. The 'basit' mode repeats one set of ratios for
 * each year, while the other mode reads a set per year.
 */
import { type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import {
  calcSource,
  failedFigure,
  figureOr,
  moneyFigure,
  moneyText,
  numberText,
  percentText,
  type Sources,
  toFactor,
} from '../figures.ts';
import type { DCF_MODES } from '../kinds.ts';
import { amountOrError, positiveOrNone, quotient, req, type Value } from '../readers.ts';
import { YATIRIM_DISCLAIMER, YATIRIM_MAX_DCF_YEARS } from '../settings.ts';
import { buildMatrix, type DcfModel, type DcfRow, dcfCore, type ForecastYear } from './dcf-core.ts';

/**
 * Growth is relative to the year before; the other four are shares of the same year's sales.
 */
type Ratios = Record<
  'salesGrowth' | 'ebitdaMargin' | 'depreciationRatio' | 'capexRatio' | 'workingCapitalRatio',
  Value
>;

/**
 * In 'basit' mode firstYearSales, years and the ratios on this object are read. Otherwise
 * baseSales, baseWorkingCapital and advancedYears take their place.
 */
export interface DcfInput extends Ratios {
  approach: DcfModel['approach'];
  mode: (typeof DCF_MODES)[number];
  firstYearSales: Value;
  years: number | null;
  baseSales: Value;
  /**
   * Optional; when absent, base sales times the first year's working capital ratio is used.
   */
  baseWorkingCapital: Value;
  advancedYears: readonly (Ratios & { interest: Value; netBorrowing: Value })[];
  taxRate: Value;
  taxSources: Sources;
  discountRate: Value;
  terminalMethod: DcfModel['terminal']['method'];
  terminalGrowth: Value;
  exitMultiple: Value;
  /**
   * May be negative, which then raises equity above enterprise value.
   */
  netDebt: Value;
  minorityInterest: Value;
  /**
   * Optional; without it only the value per share is missing.
   */
  sharesOutstanding: Value;
  sources: Sources;
}

/**
 * A year number puts the year into the error labels; 'basit' mode leaves it out. Interest and net
 * borrowing start at zero, and the detailed mode overwrites them.
 */
function readRatios(errors: string[], ratios: Ratios, year?: number) {
  const named = (first: string, inside: string) => (year ? `${year}. yıl ${inside}` : first);
  return {
    growth: req(errors, ratios.salesGrowth, named('Satış büyümesi', 'satış büyümesi'), { signed: true }),
    margin: req(errors, ratios.ebitdaMargin, named('FAVÖK marjı', 'FAVÖK marjı'), { signed: true, max: 1 }),
    depreciation: req(errors, ratios.depreciationRatio, named('Amortisman oranı', 'amortisman oranı'), {
      max: 1,
    }),
    capex: req(errors, ratios.capexRatio, named('Yatırım harcaması oranı', 'yatırım harcaması oranı')),
    tied: req(
      errors,
      ratios.workingCapitalRatio,
      named('İşletme sermayesi oranı', 'işletme sermayesi oranı'),
      {
        signed: true,
      },
    ),
    interest: ZERO,
    netBorrowing: ZERO,
  };
}

/** The year before the forecast, and the ratios of each year after it. */
function readPath(errors: string[], input: DcfInput) {
  // Missing years count as zero and so fall under the range error below.
  const count = input.mode === 'basit' ? (input.years ?? 0) : input.advancedYears.length;
  if (count < 1 || count > YATIRIM_MAX_DCF_YEARS)
    errors.push(`Tahmin yılı 1 ile ${YATIRIM_MAX_DCF_YEARS} arasında olmalıdır.`);
  if (input.mode === 'basit') {
    const first = amountOrError(errors, input.firstYearSales, 'İlk yıl satışı');
    const ratios = readRatios(errors, input);
    // Growth of −100% would make the divisor in the next step zero.
    if (ratios.growth.eq(-1)) errors.push('Satış büyümesi −%100 olamaz.');
    // Works back to the year before the forecast, since forecastYears applies growth from the
    // first year on. First-year sales of 1100 at 10% growth give a base of 1000, and a 20% working
    // capital ratio ties up 200 in it.
    const sales = quotient(first, ratios.growth.plus(1)) ?? ZERO;
    return { sales, tied: sales.times(ratios.tied), years: Array.from({ length: count }, () => ratios) };
  }
  const sales = amountOrError(errors, input.baseSales, 'Baz yıl satışı');
  // The spread has to come first, so that the entered interest and borrowing replace the zeros
  // from readRatios.
  const years = input.advancedYears.map((year, index) => ({
    ...readRatios(errors, year, index + 1),
    interest: amountOrError(errors, year.interest ?? 0, `${index + 1}. yıl faizi`),
    netBorrowing: amountOrError(errors, year.netBorrowing ?? 0, `${index + 1}. yıl net borçlanması`, true),
  }));
  // Applies the first year's ratio to the base year, so the first change reflects sales growth
  // alone. An empty list gives zero here and has already been reported.
  const usual = sales.times(years[0]?.tied ?? 0);
  return {
    sales,
    years,
    tied: amountOrError(errors, input.baseWorkingCapital ?? usual, 'Baz işletme sermayesi', true),
  };
}

/** Working capital is a share of sales; only its change over the year is a flow. */
function forecastYears(errors: string[], input: DcfInput): ForecastYear[] {
  // sales and tied are running values: each pass of the map below starts from what the previous
  // year left, so the years must be handled in order.
  let { sales, tied, years } = readPath(errors, input);
  const taxRate = req(errors, input.taxRate, 'Vergi oranı', { max: 1 });
  return years.map(({ growth, margin, interest, netBorrowing, ...shares }) => {
    // Saved before tied is overwritten. From sales of 1000 and 200 tied up, 10% growth at a 20%
    // ratio gives 1100 and 220, a change of 20; the next year gives 1210 and 242, a change of 22.
    const before = tied;
    sales = sales.times(growth.plus(1));
    tied = sales.times(shares.tied);
    return {
      sales,
      ebitdaMargin: margin,
      taxRate,
      interest,
      netBorrowing,
      depreciation: sales.times(shares.depreciation),
      capex: sales.times(shares.capex),
      workingCapitalChange: tied.minus(before),
    };
  });
}

/**
 * Returns a model even when reading failed; the caller has to look at errors before using it.
 */
function readModel(errors: string[], input: DcfInput): DcfModel {
  const { approach, terminalMethod: method } = input;
  const years = forecastYears(errors, input);
  // Lets the comparison below run only if the rate and the growth were both read without error.
  // Earlier errors in the forecast don't hold it back.
  const before = errors.length;
  const discountRate = req(errors, input.discountRate, 'İskonto oranı');
  const growth =
    method === 'gordon' ? req(errors, input.terminalGrowth, 'Terminal büyüme', { signed: true }) : null;
  // Equality is refused too, because the Gordon formula divides by the difference.
  if (errors.length === before && growth?.gte(discountRate))
    errors.push('İskonto oranı terminal büyümeden büyük olmalıdır.');
  if (method === 'carpan' && !input.exitMultiple) errors.push('Çıkış çarpanı girilmelidir.');
  if (method === 'carpan' && approach !== 'fcff')
    errors.push('Çıkış çarpanı yalnız FCFF yaklaşımında kullanılabilir; Gordon yöntemini seçin.');
  const multiple = method === 'carpan' ? positiveOrNone(errors, input.exitMultiple, 'Çıkış çarpanı') : null;
  return {
    years,
    approach,
    discountRate,
    terminal: { method, growth, multiple },
    netDebt: amountOrError(errors, input.netDebt, 'Net borç', true),
    minorityInterest: amountOrError(errors, input.minorityInterest ?? 0, 'Azınlık payları'),
  };
}

/**
 * The year is the only plain number and stays as it is. The discount factor is set last, to
 * replace the money rounding the loop gave it with toFactor's own. Rounding is per cell, so the
 * displayed present values may not sum exactly to pvExplicit.
 */
const roundedRow = (row: DcfRow): DcfRow => ({
  ...row,
  ...Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, typeof value === 'number' ? value : toMoney(value)]),
  ),
  discountFactor: toFactor(row.discountFactor),
});

/**
 * A condition that doesn't hold leaves false in the list, and the final filter keeps only the
 * strings.
 */
function notesOf({ mode, approach, baseWorkingCapital }: DcfInput, lastFlow: Decimal): string[] {
  return [
    'Akışlar yıl sonunda gerçekleşmiş sayıldı.',
    mode === 'basit' &&
      'İlk yılın işletme sermayesi değişimi, bir önceki yılın da aynı oranlarla geçtiği varsayılarak bulundu.',
    mode !== 'basit' &&
      !baseWorkingCapital &&
      'Baz işletme sermayesi girilmediği için baz yıl satışı × ilk yılın işletme sermayesi oranı alındı.',
    mode === 'basit' &&
      approach === 'fcfe' &&
      'Basit modda faiz ve net borçlanma 0 sayılır; bu yüzden net borç özkaynak değerini düşürmez. Borçlu şirkette ayrıntılı modu veya FCFF yaklaşımını kullanın.',
    lastFlow.lt(0) && 'Son yılın nakit akışı negatif; terminal değeri ve varsayımları gözden geçirin.',
  ].filter((note) => typeof note === 'string');
}

export function evaluateDcf(input: DcfInput) {
  const errors: string[] = [];
  const { approach, mode, terminalMethod } = input;
  // Spread into both the failed and the successful result. It holds the errors array itself, so
  // messages added later by the readers still show up.
  const head = { errors, approach, mode, terminalMethod, disclaimer: YATIRIM_DISCLAIMER };
  const model = readModel(errors, input);
  // Read before the error test, so an invalid share count stops the valuation, unlike a missing
  // one.
  const shares = positiveOrNone(errors, input.sharesOutstanding, 'Pay sayısı');
  const core = errors.length ? null : dcfCore(model);
  if (!core) {
    // The failed result keeps the figure keys of the successful one, with matrix null and rows
    // empty.
    const [money, rate] = [failedFigure(errors, 'para'), failedFigure(errors, 'yuzde')];
    return {
      ...head,
      rows: [],
      matrix: null,
      notes: [],
      pvExplicit: money,
      terminalValue: money,
      pvTerminal: money,
      enterpriseValue: money,
      equityValue: money,
      perShare: money,
      terminalShare: rate,
      impliedGrowth: rate,
      impliedExitMultiple: failedFigure(errors, 'kat'),
    };
  }

  const sources = [...input.sources, ...input.taxSources, calcSource('dcf', 'Girilen tahmin varsayımları')];
  const { last, pvExplicit, terminalValue, pvTerminal } = core;
  const { discountRate, terminal } = model;
  const { growth, multiple } = terminal;
  const rate = percentText(discountRate);
  // Describes enterprise value under FCFF and equity value under FCFE; the claims text below goes
  // to the other figure in each case.
  const sum = 'Açık dönem ile terminal değerin bugünkü değerleri toplamı.';
  const claims = `net borç (${moneyText(model.netDebt)}) ve azınlık payları (${moneyText(model.minorityInterest)})`;
  // Growth is null under the multiple method, so its presence picks the wording. Zero growth is
  // still an object and picks the Gordon text.
  const terminalNote = growth
    ? `${moneyText(last.cashFlow)} × (1 + ${percentText(growth)}) ÷ (${rate} − ${percentText(growth)})`
    : `${moneyText(last.ebitda)} × ${numberText(multiple ?? ZERO)}`;
  // terminalShare divides by the two present values rather than enterprise value, which includes
  // the claims under FCFE. impliedGrowth solves the Gordon formula for growth: (value × rate −
  // flow) ÷ (value + flow). A terminal value of 1050, a rate of 15% and a flow of 100 give 57.5 ÷
  // 1150 = 5%.
  return {
    ...head,
    rows: core.rows.map(roundedRow),
    pvExplicit: moneyFigure(pvExplicit, sources, `${last.year} yıllık akışın ${rate} ile bugünkü değeri.`),
    terminalValue: moneyFigure(terminalValue, sources, `${terminalNote}.`),
    pvTerminal: moneyFigure(
      pvTerminal,
      sources,
      `Terminal değer (${terminalNote}) ${last.year} yıl iskonto edildi.`,
    ),
    enterpriseValue: moneyFigure(
      core.enterpriseValue,
      sources,
      approach === 'fcff' ? sum : `Özkaynak değeri artı ${claims}.`,
    ),
    equityValue: moneyFigure(
      core.equityValue,
      sources,
      approach === 'fcff' ? `Firma değeri eksi ${claims}.` : sum,
    ),
    perShare: figureOr(
      'pay',
      quotient(core.equityValue, shares),
      sources,
      'Özkaynak değeri ÷ pay sayısı.',
      'Pay başına değer için pay sayısı gerekir.',
    ),
    terminalShare: figureOr(
      'yuzde',
      quotient(pvTerminal, pvExplicit.plus(pvTerminal)),
      sources,
      'Terminal değerin bugünkü değeri ÷ toplam bugünkü değer.',
      'Toplam bugünkü değer pozitif olmadığı için pay hesaplanamadı.',
    ),
    impliedExitMultiple: figureOr(
      'kat',
      growth && quotient(terminalValue, last.ebitda),
      sources,
      'Terminal değer ÷ son yılın FAVÖK’ü.',
      'Yalnız Gordon yönteminde ve son yılın FAVÖK’ü pozitifken hesaplanır.',
    ),
    impliedGrowth: figureOr(
      'yuzde',
      multiple && last.cashFlow.gt(0)
        ? quotient(terminalValue.times(discountRate).minus(last.cashFlow), terminalValue.plus(last.cashFlow))
        : null,
      sources,
      'Gordon formülünün aynı terminal değeri verdiği büyüme.',
      'Yalnız çıkış çarpanı yönteminde ve son yılın akışı pozitifken hesaplanır.',
    ),
    matrix: buildMatrix(model),
    notes: notesOf(input, last.cashFlow),
  };
}
/**
 * Covers both outcomes, so readers have to allow for a null matrix.
 */
export type DcfResult = ReturnType<typeof evaluateDcf>;
