/*
 * Grades margins and expense shares of the income statement against sector figures, net sales or
 * the previous period, and sets sales beside card takings, cash and stock. Small factories build
 * most evaluators: one compares a ratio with the sector, one divides an expense by net sales, and
 * a wrapper holds a ratio back while expenses still lie on accounts that don't tell their purpose.
 * The rules over two periods turn amounts into growth first, which is null only when the earlier
 * amount is zero, so a null must be handled before the rates are compared. Rates stay signed until
 * they are graded or worded.
 */
import { finansmanGideri } from '#shared/analiz/tablolar/income/finance-expense.ts';
import type { IncomeStatement } from '#shared/analiz/tablolar/income/income-statement.ts';
import { KKEG_LIST_TOLERANCE } from '#shared/denetim/audit/method.ts';
import { type Decimal, HUNDRED } from '#shared/money/decimal.ts';
import { src } from '#shared/money/source-ref.ts';
import { lawDayOf } from '#shared/parametre/tax-year.ts';
import { formatNumberTR } from '#shared/text/numbers.ts';
import { answered, lacking, periodKdv, wholePeriodSum } from '../toolkit/answers.ts';
import {
  type Amount,
  type Books,
  debit,
  netSales,
  type OpenBooks,
  sourcesOf,
  stocks,
  yearlySales,
} from '../toolkit/books.ts';
import { CLOSED_FOR_SALES, given, requireIncome, requireTwoPeriods, ZERO_SALES } from '../toolkit/guards.ts';
import {
  type Evaluator,
  type Evaluators,
  graded,
  isOutcome,
  isRaised,
  levelByRule,
  limitOf,
  need,
  notComputable,
  ratioOutcome,
  result,
  valueOutcome,
} from '../toolkit/outcomes.ts';
import { domesticSales, isWholeVatBooked } from '../toolkit/untaxed-sales.ts';
import { change, excess, growth, pct, ratioOf, tl } from '../toolkit/values.ts';

const NO_SALES = 'Net satışlar sıfır veya negatif olduğu için oran hesaplanamadı.';

/**
 * Builds a rule that compares one ratio to sales with the sector's. The adverse side says which
 * direction counts against the company: alt for margins, where low is bad, ust for expenses, where
 * high is.
 */
const sectorScenario = (
  metricCode: string,
  amountOf: (income: IncomeStatement) => Decimal,
  adverse: 'alt' | 'ust',
) =>
  given(requireIncome, (books, ctx, row) => {
    // The latest year with a usable figure wins, so an entry having neither average nor median
    // doesn't hide an older one that has. The average goes before the median, in the filter as in
    // the choice below.
    const [entry] = ctx.input.sector
      .filter((each) => each.metricCode === metricCode && (each.average ?? each.median))
      .sort((a, b) => b.year - a.year);
    const sector = entry?.average ?? entry?.median;
    if (!entry || !sector) return need('sektor');
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    // The margins are those that count against a company when low, and all rest on the cost of sales.
    if (adverse === 'alt' && !books.income.netProfitReliable)
      return notComputable(
        'Satışların maliyeti kaydedilmediği için dönem kârı güvenilir değil; kârlılık oranı hesaplanmadı.',
      );
    const sales = netSales(books);
    if (sales.value.lte(0)) return notComputable(NO_SALES);
    const firm = ratioOf(amountOf(books.income), sales.value);
    // The deviation is relative, not in points: a margin of 0.06 in a sector of 0.10 gives -0.4.
    // Equality gives a zero object, which passes the check below; only a sector figure of zero
    // gives null.
    const value = growth(firm, sector);
    if (!value) return notComputable('Sektör değeri sıfır olduğu için göreli sapma hesaplanamadı.');
    const { id, source, year } = entry;
    const sources = [
      ...sales.sources,
      src('girdi', id, `Sektör verisi: ${source} (${year})`, { amount: sector, date: lawDayOf(year) }),
    ];
    const [fark, konum] = [pct(value.abs()), value.lt(0) ? 'altında' : 'üstünde'];
    const vars = {
      firma: pct(firm),
      sektor: pct(sector),
      kaynak: `${source}, ${year}`,
      fark,
      konum,
      esik: limit.esik,
    };
    // levelByRule is asked with ust in both cases, so for margins the sign is turned: -0.4 is
    // graded as 0.4 against the limit, and a margin above the sector becomes negative. The value
    // that is reported keeps its own sign.
    return result(
      row,
      levelByRule('ust', adverse === 'alt' ? value.negated() : value, limit.value),
      { value, sources },
      vars,
      `${fark} ${konum}`,
    );
  });

/**
 * The amount is worked out from the books at evaluation, so a rule may pass any sum that carries
 * its sources, not only balances by account prefix.
 */
const expenseRatio = (expenseOf: (books: Books) => Amount) =>
  given(requireIncome, (books, ctx, row) => {
    const expense = expenseOf(books);
    return ratioOutcome(ctx, row, expense, netSales(books), { gider: tl(expense) }, NO_SALES);
  });

const ofAccounts = (...prefixes: string[]) => expenseRatio((books) => debit(books, ...prefixes));

/** Kinds of expenses (79) tell what was paid for, but not whether for sales or management, until they are carried on. */
const ofPurpose = (ratio: Evaluator, rests: (books: OpenBooks) => boolean = () => true) =>
  given(requireIncome, (books, ctx, row) =>
    rests(books) && debit(books, '79').value.gt(KKEG_LIST_TOLERANCE.value)
      ? notComputable(
          '7/B gider hesapları henüz 798 ile yansıtılmadığı için giderlerin işlevi bilinmiyor; oran hesaplanmadı.',
        )
      : ratio(ctx, row),
  );
/** Then only these can tell what the sales cost. */
const hasNoCostOfSales = ({ income }: OpenBooks) => income.grossProfit.equals(income.netSales);

/** The groups 75 to 77 and 79 net to what has not been carried to class 6 yet. */
const OPERATING_EXPENSES = ['630', '631', '632', '75', '76', '77', '79'];

/** Against the sector, expenses against sales, and sales against what else tells of them. */
export const INCOME_EVALUATORS: Evaluators = {
  SEK_BRUT_MARJ: ofPurpose(
    sectorScenario('BRUT_MARJ', ({ grossProfit }) => grossProfit, 'alt'),
    hasNoCostOfSales,
  ),
  SEK_FAAL_MARJ: sectorScenario('FAALIYET_MARJ', ({ operatingProfit }) => operatingProfit, 'alt'),
  SEK_NET_MARJ: sectorScenario('NET_MARJ', ({ netProfit }) => netProfit, 'alt'),
  SEK_FIN_GIDER: sectorScenario('FIN_GIDER_SATIS', ({ financeExpense }) => financeExpense, 'ust'),
  GID_PAZARLAMA: ofPurpose(ofAccounts('631', '76')),
  GID_GYG: ofPurpose(ofAccounts('632', '77')),
  GID_KARSILIK: ofAccounts('654'),
  GID_KAMBIYO: ofAccounts('656'),
  GID_OLAGANDISI: ofAccounts('68'),
  HD_REESKONT: ofAccounts('657'),
  GID_FINANSMAN: expenseRatio(({ lines }) => {
    // The note sits on the figure in what finansmanGideri returns; it is lifted onto the amount
    // here, since otherwise it would not travel on with value and sources.
    const {
      value,
      sources,
      figure: { note },
    } = finansmanGideri(lines);
    return { value, sources, note };
  }),

  GID_ARTIS: given(
    requireTwoPeriods(
      'Önceki dönem mizanında gelir tablosu hesapları kapalı olduğu için karşılaştırma yapılamadı.',
    ),
    ({ now, before }, ctx, row) => {
      const [current, earlier] = [debit(now, ...OPERATING_EXPENSES), debit(before, ...OPERATING_EXPENSES)];
      const expenses = growth(current.value, earlier.value);
      const sales = growth(now.income.netSales, before.income.netSales);
      // Only null is caught, that is an earlier amount of zero. No change at all is a zero object
      // and goes on.
      if (!expenses || !sales)
        return notComputable(
          'Önceki dönem faaliyet gideri veya net satışı sıfır olduğu için değişim hesaplanamadı.',
        );
      // The result is how far expenses outgrew sales: expenses from 100 to 130 and sales from 200
      // to 220 give 0.3 less 0.1, so 0.2. It is negative when sales grew faster.
      return valueOutcome(
        ctx,
        row,
        { value: expenses.minus(sales), sources: sourcesOf(current, earlier) },
        { giderArtis: change(expenses), satisArtis: change(sales) },
      );
    },
  ),

  SAT_POS_BEYAN(ctx, row) {
    const pos = answered(ctx, 'banka_pos', ctx.input.answers.bankaPos?.posTahsilatMinor);
    if (!pos) return need('banka_pos');
    const vat = periodKdv(ctx);
    if (isOutcome(vat)) return vat;
    // Card takings include VAT, so the declared base and the VAT computed on it are added up
    // before the comparison. A month lacking either one would make the declared side too small,
    // which is why gaps stop the rule.
    const [base, tax] = [wholePeriodSum(vat, 'matrahMinor'), wholePeriodSum(vat, 'hesaplananMinor')];
    const months = lacking(base, tax);
    if (months)
      return notComputable(`Bazı aylarda matrah veya hesaplanan KDV girilmemiş (${months}).`, 'kdv_beyan');
    const declared = base.value.plus(tax.value);
    if (declared.lte(0))
      return notComputable('Beyan edilen satış sıfır olduğu için karşılaştırma yapılamadı.');
    // With a base of 1,000 and VAT of 200, takings of 1,500 exceed the declared 1,200 by 0.25.
    // Takings below it give a negative value.
    const value = ratioOf(pos.value.minus(declared), declared);
    const outcome = valueOutcome(
      ctx,
      row,
      { value, sources: sourcesOf(pos, vat) },
      { pos: tl(pos), beyan: tl(declared) },
      excess(value),
    );
    const books = requireIncome(ctx);
    // Only a raised outcome is looked at again. In the example above, booked domestic sales of
    // 1,400 and VAT of 200 cover the 1,500, so the excess may come from sales without VAT and no
    // verdict is given. Without books, or where the VAT differs, the raised outcome stands.
    return isRaised(outcome) &&
      !isOutcome(books) &&
      isWholeVatBooked(vat, books) &&
      pos.value.lte(domesticSales(books).value.plus(tax.value))
      ? notComputable(
          'Hesaplanan KDV 391 hesabıyla aynı ve POS tahsilatı kayıtlı satışları aşmıyor; beyanı aşan kısım KDV’siz satışlardan gelebilir, ayrılamadı.',
        )
      : outcome;
  },

  SAT_NAKIT_PAYI(ctx, row) {
    const cash = answered(ctx, 'banka_pos', ctx.input.answers.bankaPos?.nakitSatisMinor);
    if (!cash) return need('banka_pos');
    const books = requireIncome(ctx);
    return isOutcome(books)
      ? books
      : ratioOutcome(ctx, row, cash, netSales(books), { nakit: tl(cash) }, ZERO_SALES);
  },

  SAT_108: given(requireIncome, (books, ctx, row) => {
    // The balance stands at a single date, so it is measured against yearlySales, which is given
    // the period, and not against the net sales that the expense ratios use.
    const balance = debit(books, '108');
    return ratioOutcome(
      ctx,
      row,
      balance,
      yearlySales(books, ctx.input.period),
      { bakiye: tl(balance) },
      ZERO_SALES,
    );
  }),

  SAT_STOK_SATIS: given(requireTwoPeriods(CLOSED_FOR_SALES), ({ now, before }, ctx, row) => {
    const limit = limitOf(ctx, row);
    if (isOutcome(limit)) return limit;
    const [current, earlier] = [stocks(now), stocks(before)];
    const sales = growth(now.income.netSales, before.income.netSales);
    const stock = growth(current.value, earlier.value);
    if (!sales || !stock)
      return notComputable('Önceki dönem net satışı veya stoku sıfır olduğu için değişim hesaplanamadı.');
    // Sales and stock must move apart. With a limit of 0.1, sales down 0.15 and stock up 0.2 meet
    // the first condition; sales down 0.05 with the same stock meet only the second. If both fall
    // or both rise, neither holds.
    const level = graded(
      sales.lte(limit.value.negated()) && stock.gte(limit.value),
      sales.lt(0) && stock.gt(0),
    );
    const vars = { satisDegisim: change(sales), stokDegisim: change(stock), esik: limit.esik };
    return result(
      row,
      level,
      { value: sales, sources: sourcesOf(current, earlier) },
      vars,
      `satış ${change(sales)}, stok ${change(stock)}`,
    );
  }),

  DV_MARJ_DUSUS: given(
    requireTwoPeriods(
      'Önceki dönemin gelir tablosu hesapları kapalı olduğu için marj değişimi hesaplanamadı.',
    ),
    ({ now, before }, ctx, row) => {
      const limit = limitOf(ctx, row);
      if (isOutcome(limit)) return limit;
      const sales = growth(now.income.netSales, before.income.netSales);
      // growth gives null only for zero, but a negative total would turn the sign of a margin, so
      // both periods need sales above zero.
      if (!sales || now.income.netSales.lte(0) || before.income.netSales.lte(0))
        return notComputable('Net satışlardan biri sıfır olduğu için marj hesaplanamadı.');
      if (!now.income.netProfitReliable || !before.income.netProfitReliable)
        return notComputable(
          'Satışların maliyeti kaydedilmediği için dönem kârı güvenilir değil; marj karşılaştırması yapılmadı.',
        );
      const margin = ({ netProfit, netSales: total }: IncomeStatement) => ratioOf(netProfit, total);
      const points = (share: Decimal) => formatNumberTR(share.abs().times(HUNDRED), 1);
      // A difference in points, not a relative change: a margin of 0.08 after 0.12 gives -0.04,
      // worded as a fall of 4 points.
      const value = margin(now.income).minus(margin(before.income));
      // The rule looks for margins that shrink while sales hold or grow. When sales fell, the
      // level is dusuk whatever the margin did; otherwise the fall, made positive, is graded
      // against the limit, and a risen margin becomes negative.
      const level = sales.lt(0) ? 'dusuk' : levelByRule('ust', value.negated(), limit.value);
      const vars = {
        onceki: pct(margin(before.income)),
        cari: pct(margin(now.income)),
        satisDegisim: change(sales),
        esik: points(limit.value),
      };
      // The current net sales are spread in for their sources; their value is replaced by the
      // change in margin, so the order of the two matters.
      return result(
        row,
        level,
        { ...netSales(now), value },
        vars,
        `${points(value)} puan ${value.lt(0) ? 'düşüş' : 'artış'}`,
      );
    },
  ),
};
