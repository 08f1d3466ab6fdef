/*
 * Checks the records of deals and computes what an investor may deduct for capital put into a
 * startup. assessDeal looks at one deal by itself and reports what is lacking or contradictory.
 * investorDeductions works across deals: it takes them in order of payment, groups those of one
 * investor and year, and hands what the earlier ones used to deductionOf, which caps the capital
 * by what is left of the limits. A deal whose deduction can't be computed makes the same
 * investor's later ones of that year partial.
 */
import { Decimal, type DecimalInput, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatPercent, formatTRY } from '../../text/display.ts';
import { valueKey } from '../../text/folding.ts';
import type { ParameterReading } from '../arge/parameters.ts';
import type { DealInstrument, DealKind, DealPhase, DeductionRoute, InvestorTaxpayer } from './deal-values.ts';
import { type GirisIssue, issuesOf } from './issue.ts';
import { girisAddMonths, girisMissingParamNote, legalFigure, readGirisParam } from './parameters.ts';
import { run, savedTax } from './tax-run.ts';

/**
 * Null means not written and is kept apart from 0: a profit of 0 gives a computed deduction of
 * zero, a null one a missing figure. Amounts are in minor units.
 */
export interface DealInput {
  kind: DealKind;
  phase: DealPhase;
  label: string;
  counterparty: string | null;
  callRef: string | null;
  instrument: DealInstrument;
  sharePercent: string | null;
  convertibleTerms: string | null;
  closingDocs: string | null;
  committedMinor: number | null;
  paidMinor: number | null;
  deductionRoute: DeductionRoute;
  investorTaxpayer: InvestorTaxpayer;
  investorProfitMinor: number | null;
  investorEquityMinor: number | null;
  capitalPaidMinor: number | null;
  capitalPaidOn: string | null;
  projectUsedMinor: number | null;
  exitedOn: string | null;
}

/** What the project hasn't used by then loses its deduction. */
const MONTHS_OF_USE = defined(
  24,
  '5746 sayılı Kanun md. 3/5: sermaye iki yıl içinde projenin finansmanında kullanılır.',
  '2016-03-01',
);

/** Lent money is no capital. */
const LENT: Partial<Record<DealInstrument, string>> = {
  kredi: 'Kredi borçtur; yalnız sermaye olarak konan para indirilir.',
  donusturulebilir:
    'Paya dönüştürülebilir borç, dönüşene kadar sermaye değildir. Dönüştüğünde aracı "Pay" olarak düzeltin.',
};

/**
 * A deal that was exited had closed before, so its closing documents and payments are still
 * checked.
 */
const CLOSED: readonly DealPhase[] = ['kapandi', 'cikis'];

export function assessDeal(deal: DealInput): GirisIssue[] {
  const { issues, add } = issuesOf(deal.label);
  const {
    committedMinor: committed,
    paidMinor: paid,
    capitalPaidMinor: capital,
    projectUsedMinor: used,
  } = deal;
  if (deal.phase === 'vazgecildi') return issues;
  const closed = CLOSED.includes(deal.phase);
  if (closed && !deal.closingDocs)
    add('kapanis_belgesi', 'uyari', 'kapanış yapılmış, ancak kapanış belgeleri yazılmamış.');
  if (deal.instrument === 'donusturulebilir' && !deal.convertibleTerms)
    add('donusum_kosulu', 'uyari', 'paya dönüştürme koşulları yazılmamış.');
  if (deal.instrument === 'pay' && !deal.sharePercent)
    add('pay_orani', 'bilgi', 'karşılığında verilen pay oranı yazılmamış.');
  if (deal.kind === 'hibe' && !deal.callRef)
    add('cagri_yok', 'bilgi', 'desteğin çağrısı ya da karar numarası yazılmamış.');
  // Compared only when both amounts are written; an unknown one is no excess.
  if (committed !== null && paid !== null && paid > committed)
    add(
      'odeme_asiyor',
      'uyari',
      `ödenen tutar taahhüdü ${formatTRY(minorToDecimal(paid - committed))} aşıyor.`,
    );
  // After closing, an unwritten payment counts as nothing paid: with 100,000 committed and paid
  // null, the whole 100,000 is reported as open.
  if (closed && committed !== null && (paid ?? 0) < committed)
    add(
      'odeme_eksik',
      'uyari',
      `taahhüdün ${formatTRY(minorToDecimal(committed - (paid ?? 0)))} kısmı henüz ödenmemiş.`,
    );

  // The kind says that a deduction is sought, so having no route is worth a warning here, though
  // not for other kinds.
  if (deal.kind === 'yatirimci_indirimi' && ['belirsiz', 'yok'].includes(deal.deductionRoute))
    add('indirim_yolu', 'uyari', 'indirim yolu seçilmemiş; yol belirlenmeden indirim hesaplanmaz.');
  if (deal.deductionRoute === 'girisim_fonu')
    add(
      'fon_yolu',
      'bilgi',
      'girişim sermayesi fonu indirimi burada hesaplanmaz; kurumlar vergisi hesabında fon kalemi olarak girilir.',
    );
  // The checks below concern capital used in a project and apply to this route alone.
  if (deal.deductionRoute !== 'teknogirisim_sermaye') return issues;
  // Reported from the start, even while the period of use is running; deductionOf takes the unused
  // part off only once that period has ended.
  if (capital !== null && used !== null && used < capital)
    add(
      'projede_kullanilmayan',
      'uyari',
      `sermayenin ${formatTRY(minorToDecimal(capital - used))} kısmı projede kullanılmamış; indirimin dayanağını kontrol edin.`,
    );
  if (capital !== null && used !== null && used > capital)
    add(
      'projede_fazla',
      'uyari',
      'projede kullanılan tutar sağlanan sermayeden büyük; tutarları kontrol edin.',
    );
  if (deal.exitedOn)
    add(
      'cikis_yapildi',
      'uyari',
      'girişimden çıkılmış; kullanılan indirimin korunup korunmadığını mevzuattan teyit edin.',
    );
  return issues;
}

export interface InvestorDeduction {
  deduction: Figure;
  /** What it saves a corporate investor; none for others. */
  taxEffect: Figure | null;
  steps: string[];
  params: ParameterReading[];
}

/** What the investor's earlier deals of the year have used of his limits. */
interface YearUse {
  /**
   * Already deducted in the same year by the same investor, to be taken off the common limit.
   */
  used: Decimal;
  /**
   * False when one of those earlier deals couldn't be computed, so that used may be too low.
   */
  complete: boolean;
}

/**
 * A known zero: the deal gives no right to a deduction. Compare without, whose figure has no value
 * because facts or parameters are lacking.
 */
const nothing = (note: string): InvestorDeduction => ({
  deduction: figure(0, [], { unit: 'para', note }),
  taxEffect: null,
  steps: [],
  params: [],
});

const without = (reason: string, names: readonly string[]): InvestorDeduction => ({
  deduction: missing(`İndirim hesaplanamadı: ${reason}`, [], names, 'para'),
  taxEffect: null,
  steps: [],
  params: [],
});

const lira = (value: DecimalInput) => formatTRY(value);

function deductionOf(
  deal: DealInput,
  { used, complete }: YearUse,
  year: string,
  set: ParameterSet,
  today: string,
): InvestorDeduction {
  const { capitalPaidMinor, capitalPaidOn, investorProfitMinor, investorEquityMinor, investorTaxpayer } =
    deal;
  // This and the check for lent money come before the search for gaps, because the answer is zero
  // whatever the other fields say.
  if (investorTaxpayer === 'mukellef_degil')
    return nothing('Mükellef olmayan yatırımcı indirimden yararlanamaz.');
  const lent = LENT[deal.instrument];
  if (lent) return nothing(lent);
  // Collects the names of the null entries for the message. 'belirsiz' is turned into null so that
  // an undecided taxpayer kind counts as a gap, while an amount of 0 doesn't.
  const lacking = Object.entries({
    'yatırımcının mükellefiyeti': investorTaxpayer === 'belirsiz' ? null : investorTaxpayer,
    'sağlanan sermaye': capitalPaidMinor,
    'sermayenin sağlandığı tarih': capitalPaidOn,
    'yatırımcının kazancı': investorProfitMinor,
    'yatırımcının öz sermayesi': investorEquityMinor,
  }).flatMap(([name, value]) => (value === null ? name : []));
  // Repeats the null checks because the compiler can't infer them from the list; lacking.length
  // adds the undecided taxpayer kind.
  if (
    capitalPaidMinor === null ||
    !capitalPaidOn ||
    investorProfitMinor === null ||
    investorEquityMinor === null ||
    lacking.length
  )
    return without(`${lacking.join(', ')} yazılmamış.`, lacking);

  // Read for the day of payment, so a later change of the rates doesn't alter an older deal. The
  // order of the names must match the destructuring below.
  const params = (['profitShare', 'equityShare', 'yearlyCap'] as const).map((name) =>
    readGirisParam(set, name, capitalPaidOn),
  );
  const [profitShare, equityShare, cap] = params.map(({ value }) => value);
  if (!profitShare || !equityShare || !cap) {
    const unread = params.filter(({ value }) => !value);
    const notes = unread.map((reading) => girisMissingParamNote(reading, capitalPaidOn)).join(' ');
    return {
      ...without(
        notes,
        unread.map(({ code }) => code),
      ),
      params,
    };
  }

  const { projectUsedMinor: projectUsed } = deal;
  // Falling back to today makes late false, so nothing is cut when the last day can't be worked
  // out. The last day itself is still in time.
  const lastDay = girisAddMonths(capitalPaidOn, MONTHS_OF_USE.value) ?? today;
  const late = today > lastDay;
  // After the period, 1,000,000 paid and 600,000 used leaves 400,000 unused and 600,000
  // deductible. Use above the capital gives 0 rather than a negative amount that would raise it.
  const unused = late && projectUsed !== null ? Math.max(capitalPaidMinor - projectUsed, 0) : 0;
  const capital = minorToDecimal(capitalPaidMinor - unused);
  // A loss counts as zero and so brings the limit to zero, instead of making it negative.
  const profit = Decimal.max(minorToDecimal(investorProfitMinor), ZERO);
  const equity = Decimal.max(minorToDecimal(investorEquityMinor), ZERO);
  const [ofProfit, ofEquity] = [profit.times(profitShare), equity.times(equityShare)];
  // Earlier use comes off the smallest of the three limits: with 300,000 of profit share, 500,000
  // of equity share, a cap of 400,000 and 100,000 used, 200,000 remains. Capital of 250,000 is
  // then cut to 200,000.
  const shared = Decimal.max(Decimal.min(ofProfit, ofEquity, cap).minus(used), ZERO);
  // The trip through minor units rounds the amount to what can be stored, so the sums carried to
  // later deals are whole minor units too.
  const amount = minorToDecimal(decimalToMinor(Decimal.min(capital, shared)));
  const legal = legalFigure(amount, params);
  // With the used amount unwritten nothing was cut above, so the figure assumes full use and is
  // marked as an estimate.
  const deduction: Figure =
    late && projectUsed === null
      ? {
          ...legal,
          status: 'tahmini',
          note: `Sermayenin ${formatDateTR(lastDay)} tarihine kadar projede kullanılan tutarı yazılmamış; kullanılmayan kısmın indirimi kaybedilir.`,
        }
      : legal;
  // Takes the profit as entered, a loss included, unlike the limit above, which raises a loss to
  // zero.
  const effectOf = (deductionMinor: number) =>
    savedTax(
      run(
        { year: Number(year), bookProfitMinor: investorProfitMinor, deductionMinor, set },
        'TEKNOGIRISIM_SERMAYE',
      ),
      params,
    );
  // The partial status and its note replace an estimate's, since an unknown share of the limits
  // weighs on the whole amount.
  return {
    deduction: complete
      ? deduction
      : {
          ...deduction,
          status: 'kismi',
          missing: ['aynı yılın diğer kayıtları'],
          note: 'Yatırımcının aynı yıldaki başka bir indirimi hesaplanamadı; sınırlardan ona düşen pay bilinmiyor.',
        },
    taxEffect: investorTaxpayer === 'kurum' ? effectBetween(effectOf, used, amount) : null,
    steps: [
      `Sağlanan sermaye: ${lira(minorToDecimal(capitalPaidMinor))}.`,
      ...(unused
        ? [
            `${formatDateTR(lastDay)} tarihine kadar projede kullanılmayan: ${lira(minorToDecimal(unused))}. Bu kısım için zamanında alınmayan vergi gecikme faiziyle ödenir (5746 md. 3/5).`,
          ]
        : []),
      `Kazanç sınırı: ${lira(profit)} × ${formatPercent(profitShare)} = ${lira(ofProfit)}.`,
      `Öz sermaye sınırı: ${lira(equity)} × ${formatPercent(equityShare)} = ${lira(ofEquity)}.`,
      `Yıllık üst sınır: ${lira(cap)}.`,
      ...(used.isZero()
        ? []
        : [`Yatırımcının ${year} yılındaki önceki kayıtlarında kullanılan: ${lira(used)}.`]),
      `İndirim, bunların en küçüğüdür: ${lira(amount)}.`,
    ],
    params,
  };
}

/** The tax that this deduction saves on top of the year's earlier ones. */
function effectBetween(effectOf: (minor: number) => Figure, used: Decimal, amount: Decimal): Figure {
  // Runs the tax with both deductions and subtracts the run with the earlier one alone: for 100
  // used and 50 now, effect(150) less effect(100). Computing effect(50) by itself could credit
  // this deal with profit that the earlier one had already absorbed.
  const all = effectOf(decimalToMinor(used.plus(amount)));
  // Without earlier use the first run is already the answer; without a value there is nothing to
  // subtract from.
  if (used.isZero() || !all.value) return all;
  const earlier = effectOf(decimalToMinor(used));
  return earlier.value ? { ...all, value: all.value.minus(earlier.value) } : earlier;
}

/** The company itself puts the money in and is the investor, whatever was estimated as its profit at the time. */
const isOwnInvestment = ({ kind }: DealInput): boolean => kind === 'yatirimci_indirimi';

/**
 * Whoever puts money into the company is named by the deal's counterparty, or not at all. But one investor has one
 * profit and one equity in a year, so different figures belong to different investors, unless both deals are with
 * the same counterparty. An unknown figure tells nobody apart.
 */
function sameInvestor(a: DealInput, b: DealInput): boolean {
  // A company's own investment never shares limits with an outside investor, even if their figures
  // agree.
  if (isOwnInvestment(a) || isOwnInvestment(b)) return isOwnInvestment(a) && isOwnInvestment(b);
  const name = valueKey(a.counterparty);
  // An equal name settles it, but a different one doesn't separate two deals: then the figures
  // below decide. Two empty names aren't taken as a match.
  if (name && name === valueKey(b.counterparty)) return true;
  const facts = ({ investorTaxpayer, investorProfitMinor, investorEquityMinor }: DealInput) => [
    investorTaxpayer === 'belirsiz' ? null : investorTaxpayer,
    investorProfitMinor,
    investorEquityMinor,
  ];
  const others = facts(b);
  // A null on either side fits anything. With profits of 500 and null, the deals match if the
  // other facts do; with 500 and 600 they don't. One vague deal can therefore match two investors
  // who differ from each other.
  return facts(a).every((fact, at) => fact === null || others[at] === null || fact === others[at]);
}

const APART =
  'Aynı yılın kazancı ya da öz sermayesi farklı yazılan kayıtları başka yatırımcının sayıldı. Yatırımcı aynıysa bu tutarları eşitleyin; sınırlar o zaman paylaşılır.';

/** Figures typed at different times would give one investor his limits twice, so the result says on what it rests. */
const apart = ({ deduction, steps, ...rest }: InvestorDeduction): InvestorDeduction =>
  deduction.value && !deduction.value.isZero()
    ? {
        ...rest,
        deduction: { ...deduction, note: [deduction.note, APART].filter(Boolean).join(' ') },
        steps: [...steps, APART],
      }
    : { ...rest, deduction, steps };

const calendarYearOf = (day: string) => day.slice(0, 4);

/**
 * The deductions of one company's deals, by their ids: an investor's deals of a year share his limits in order of payment.
 * Where the company itself invests, that is its fiscal year, named by the calendar year in which it began.
 */
export function investorDeductions(
  deals: readonly (DealInput & { id: string })[],
  set: ParameterSet,
  today: string,
  ownYearOf: (day: string) => string = calendarYearOf,
): Map<string, InvestorDeduction> {
  // Per year, the groups of deals taken to be one investor's with their total deduction, and the
  // deals that gave no figure.
  const years = new Map<
    string,
    { investors: { deals: DealInput[]; used: Decimal }[]; unknown: DealInput[] }
  >();
  // filter returns a new array, so sorting leaves the caller's list alone. Ids break ties, because
  // the first of two deals paid on one day gets the limits first.
  const inOrder = deals
    .filter(
      ({ deductionRoute, phase }) => deductionRoute === 'teknogirisim_sermaye' && phase !== 'vazgecildi',
    )
    .sort((a, b) => (a.capitalPaidOn ?? '').localeCompare(b.capitalPaidOn ?? '') || a.id.localeCompare(b.id));
  return new Map(
    inOrder.map((deal) => {
      // An outside investor's year is the calendar year, whatever fiscal year the company has.
      const yearOf = isOwnInvestment(deal) ? ownYearOf : calendarYearOf;
      // Undated deals share the key '' and so can't affect a real year; deductionOf returns before
      // it would turn that key into a number.
      const year = deal.capitalPaidOn ? yearOf(deal.capitalPaidOn) : '';
      const { investors, unknown } = years.get(year) ?? { investors: [], unknown: [] };
      const isOwn = (other: DealInput) => sameInvestor(deal, other);
      // A deal with unknown facts can match several groups, so own is a list. Groups that had used
      // 100 and 50 count together as 150, the cautious reading.
      const [own = [], others = []] = [true, false].map((wanted) =>
        investors.filter((investor) => investor.deals.some(isOwn) === wanted),
      );
      const used = own.reduce((sum, investor) => sum.plus(investor.used), ZERO);
      // The callback reads what earlier rounds left in years, so the deals must be handled one
      // after another in sorted order.
      const found = deductionOf(deal, { used, complete: !unknown.some(isOwn) }, year, set, today);
      const result = others.length ? apart(found) : found;
      const { value } = result.deduction;
      // A computed deal, even one of zero, merges the matching groups into one with the new total.
      // One without a figure leaves the totals as they were and goes to unknown, which marks later
      // matching deals as partial.
      years.set(
        year,
        value
          ? {
              investors: [
                ...others,
                { deals: [...own.flatMap((investor) => investor.deals), deal], used: used.plus(value) },
              ],
              unknown,
            }
          : { investors, unknown: [...unknown, deal] },
      );
      return [deal.id, result];
    }),
  );
}
