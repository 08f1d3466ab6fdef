// What the tax tools may take over from single-entry books, which have no trial balance.

import { BOOK_TYPE_DEFS } from '#shared/analiz/defter/book-type-defs.ts';
import { bookParts } from '#shared/analiz/defter/spans.ts';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import type { Steps } from '#shared/data/steps.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { type Figure, partial } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor, sumMinor } from '#shared/money/minor.ts';
import { isCompanyAbroad } from '#shared/sirket/companies/abroad.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import {
  type CompanyType,
  corporateTaxExemption,
  isFarmer,
  MERKEZ_GV_SIRKET_TURLERI,
  WITHOUT_PARTNERS,
} from '#shared/sirket/companies/company-types.ts';
import { formatMoney, readDecimal } from '#shared/text/display.ts';
import { DIVIDEND_ACCOUNTS } from '#shared/vergi/dividends.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import {
  type BookedYear,
  exemptFirst,
  NOT_DEDUCTIBLE_SINCE,
  remainingLosses,
  untoldYears,
  YEARS_OF_LOSS,
  type YearResult,
} from '#shared/vergi/past-losses.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { bookViewInSteps, computeView } from '../../analiz/defter/view.ts';
import type { Db } from '../../db/connection.ts';
import { bookTypeOfPeriod } from '../../db/stores/analiz/book-types.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import {
  companyTypeOfYear,
  companyYears,
  namedFiscalYear,
  partOfYear,
  partsBefore,
  periodOfFiscalYear,
  periodsOfFiscalYear,
} from '../../db/stores/sirket/fiscal-years.ts';
import { type FiscalPeriodRow, listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import {
  analizDegerleri,
  closedProfitInSteps,
  incomeOfYear,
  lossWithoutIncome,
  type MizanSatiri,
  mizanSatirlariInSteps,
  notDeductibleIn,
  RESULT_AND_MEMO,
} from './analysis.ts';
import { withoutCostsOfWorks } from './works.ts';

type Found = Partial<VergiOnerileri>;

/** The company's type in a year; without one, as it is now. */
export const typeInYear = (
  db: Db,
  companyId: string,
  year: number | null | undefined,
  periodId?: string | null,
): CompanyType =>
  (year && companyTypeOfYear(db, companyId, year, periodId)) || requireCompany(db, companyId).companyType;

/** Their partners are taxed, not they. */
export const PARTNERSHIPS: Readonly<Partial<Record<CompanyType, string>>> = {
  ADI_ORTAKLIK: 'Adi ortaklık',
  KOLLEKTIF: 'Kollektif şirket',
  KOMANDIT: 'Komandit şirket',
};

export const NO_RETURN = 'Dernek, vakıf ve site yönetimi gelir vergisi beyannamesi vermez (GVK md. 1).';

/** The screen that stands in the place of such a company's statements; none for balance-sheet books. */
export function bookOf(db: Db, companyId: string, periodId: string | null | undefined) {
  const bookType = bookTypeOfPeriod(db, companyId, periodId);
  const { sentence, summaryRoute, summaryTitle } = BOOK_TYPE_DEFS[bookType];
  return summaryRoute && summaryTitle
    ? { bookType, sentence, ozetEkrani: { baslik: summaryTitle, yol: summaryRoute } }
    : null;
}

/** Of a year that is kept in quarters the last one: its summary is the whole year's. */
export function periodWithYearsEnd(db: Db, companyId: string, year: number, periodId?: string | null) {
  const { endDate } = namedFiscalYear(db, companyId, year, periodId);
  const isItsEnd = (period: { endDate: string }) => period.endDate === endDate;
  return (
    periodsOfFiscalYear(db, companyId, year).find(isItsEnd) ??
    periodOfFiscalYear(db, companyId, year) ??
    listFiscalPeriods(db, companyId).find(isItsEnd)
  );
}

/** How the books of a year were kept; without one, those of the period. */
export const bookOfYear = (
  db: Db,
  companyId: string,
  year: number | null | undefined,
  periodId: string | null | undefined,
) => bookOf(db, companyId, (year && periodWithYearsEnd(db, companyId, year, periodId)?.id) || periodId);

/** Of two fiscal years with one name, as when a company changes its type, the chosen period's is meant. */
interface AskedYear {
  companyId: string;
  yil: number | null;
  periodId: string | null;
}

/** The year's earnings for the annual return, of which the book keeps the parts. */
export function defterKazanci(db: Db, { companyId, yil: year, periodId }: AskedYear, today?: string): Found {
  const period = year ? periodWithYearsEnd(db, companyId, year, periodId) : undefined;
  const book = bookOf(db, companyId, period?.id);
  if (!book) return {};
  const { bookType, sentence, ozetEkrani } = book;
  const type = typeInYear(db, companyId, year, periodId);
  if (WITHOUT_PARTNERS.includes(type)) return { reason: NO_RETURN, ozetEkrani };
  if (bookType === 'basit_usul')
    return { reason: `${sentence} Kazancı gelir vergisinden müstesnadır (GVK mük. md. 20/A).`, ozetEkrani };
  const partnership = PARTNERSHIPS[type];
  const view = period && computeView(db, companyId, period.id, 'yil', today);
  const summary = view?.summary;
  if (view?.ofRent) return { reason: view.ofRent, ozetEkrani };
  const profit = summary && summary.profit.status !== 'kismi' ? readDecimal(summary.profit.value) : null;
  const reasons = (summary ? summary.profit.missing : null) ?? [];
  if (!period || !summary || !profit)
    return {
      reason: [
        `${sentence} ${year ?? 'Bu'} yılının kazancı hesap özetinde henüz tam değil; özeti tamamlayın ya da tutarları elle girin.`,
        ...reasons.filter((name) => name.endsWith('.')),
      ].join(' '),
      ozetEkrani,
    };
  const withheld = readDecimal(summary.withholding.onIncome.value) ?? ZERO;
  if (partnership) {
    const ofTax = withheld.isZero() ? '' : `, hasılatından kesilen stopaj ${formatMoney(withheld)}`;
    return {
      reason: `${partnership} gelir vergisi beyannamesi vermez: her ortak kazançtaki payını kendi beyannamesinde bildirir (GVK md. 37). ${period.label} kazancı ${formatMoney(profit)}${ofTax}; yalnız beyanname verecek ortağın payını elle girin.`,
      ozetEkrani,
    };
  }
  const revenue = readDecimal((summary.kind === 'isletme' ? summary.revenue : summary.collectedIncome).value);
  // Stock that grew by more than was spent has no place among the costs.
  const costs = Decimal.max(revenue?.minus(profit) ?? ZERO, ZERO);
  return {
    reason: [
      `${period.label} döneminin hesap özetinden.`,
      ...(!today || period.endDate < today ? [] : ['Yıl bitmedi: kazanç bugüne kadarki kayıtlarındır.']),
      ...view.perhapsLacking,
    ].join(' '),
    ozetEkrani,
    defterKazanci: {
      tur:
        summary.kind !== 'isletme'
          ? 'serbestMeslek'
          : isFarmer(type, requireCompany(db, companyId).naceCode)
            ? 'zirai'
            : 'ticari',
      kazanc: summary.profit,
      brutMinor: decimalToMinor(profit.plus(costs)),
      giderMinor: decimalToMinor(costs),
      stopajMinor: decimalToMinor(withheld),
    },
  };
}

export interface BookQuarter {
  donem: number;
  /** None of who lives of his rents. */
  kazanc: FigureDto | null;
  stopaj: FigureDto;
  perhapsLacking: readonly string[];
}

/**
 * What the book holds from the year's first day to the end of a quarter: of the asked one, else of the last that is over
 * and whole, or of the running one.
 */
export function* defterCeyregi(
  db: Db,
  { companyId, yil: year, periodId }: AskedYear,
  asked: readonly number[] | undefined,
  today = '9999-12-31',
): Steps<BookQuarter | null> {
  if (PARTNERSHIPS[typeInYear(db, companyId, year, periodId)]) return null;
  const years = companyYears(db, companyId);
  const periods = listFiscalPeriods(db, companyId);
  const days = year
    ? namedFiscalYear(db, companyId, year, periodId)
    : periods
        .map(years.fiscalYearOf)
        .toSorted((a, b) => a.endDate.localeCompare(b.endDate))
        .at(-1);
  if (!days) return null;
  const parts = periods
    .filter((period) => years.fiscalYearOf(period).startDate === days.startDate)
    .flatMap((period) =>
      bookOf(db, companyId, period.id)
        ? bookParts(years, period).map((part) => ({ ...part, periodId: period.id }))
        : [],
    )
    .toSorted((a, b) => b.endDate.localeCompare(a.endDate));
  const over = parts.filter(({ endDate }) => endDate < today);
  const running = parts.filter(({ endDate }) => endDate >= today).reverse();
  for (const { periodId, span, provisionalPeriod } of [...over, ...running]) {
    if (!provisionalPeriod || (asked && provisionalPeriod !== Math.max(...asked))) continue;
    const { summary, perhapsLacking, ofRent } = yield* bookViewInSteps(db, companyId, periodId, span);
    if (!summary?.provisionalTax || !summary.profit.value) continue;
    if (!ofRent && !summary.provisionalTax.applicable) continue;
    if (ofRent || summary.profit.status !== 'kismi' || asked)
      return {
        donem: provisionalPeriod,
        kazanc: ofRent ? null : summary.profit,
        stopaj: summary.withholding.onIncome,
        perhapsLacking: ofRent ? [ofRent] : perhapsLacking,
      };
  }
  return null;
}

/** Whether the company is one person's business. Of a partnership each partner has his share, of a loss too. */
const isOnePerson = (type: CompanyType): boolean =>
  MERKEZ_GV_SIRKET_TURLERI.includes(type) && !PARTNERSHIPS[type];

/** What of a year's books is taxed though they take it off, and the other way round. */
function taxedOtherwise(
  lines: readonly MizanSatiri[],
): Pick<Result, 'notDeductibleMinor' | 'dividendsMinor'> {
  const dividends = incomeOfYear(lines).filter(
    ({ kod, ad }) =>
      DIVIDEND_ACCOUNTS.value.some((account) => kod.startsWith(account)) && !isCompanyAbroad(ad),
  );
  return {
    // Memo accounts repeat what those of costs hold.
    notDeductibleMinor: decimalToMinor(
      Decimal.max(ZERO, ...notDeductibleIn(lines).map(({ total }) => total)),
    ),
    dividendsMinor: decimalToMinor(Decimal.max(ZERO, topla(dividends.map(({ net }) => net.negated())))),
  };
}

type Result = Omit<BookedYear, 'year' | 'part'>;

/** The result of the year that ends with a period, by its books; none that isn't known. */
function* yearResult(db: Db, companyId: string, period: Pick<FiscalPeriodRow, 'id'>): Steps<Result | null> {
  const book = bookOf(db, companyId, period.id);
  if (!book) {
    const values = analizDegerleri(db, companyId, null, period.id);
    if (!values) return null;
    const choice = { periodId: period.id };
    const lines = (yield* mizanSatirlariInSteps(db, companyId, RESULT_AND_MEMO, choice))?.satirlar ?? [];
    const booked =
      values.ticariBilancoKari ??
      (yield* closedProfitInSteps(db, companyId, choice)) ??
      lossWithoutIncome(lines);
    const profit = withoutCostsOfWorks(lines, booked)?.value;
    return profit ? { profitMinor: decimalToMinor(profit), ...taxedOtherwise(lines) } : null;
  }
  // What is earned "basit usulde" is exempt and never less than nothing (GVK md. 46 and mükerrer md. 20/A).
  if (book.bookType === 'basit_usul') return null;
  const { summary } = yield* bookViewInSteps(db, companyId, period.id, 'yil');
  // Goods that nobody has counted yet aren't lost.
  const profit = summary?.profit.status === 'kismi' ? null : readDecimal(summary?.profit.value);
  return profit ? { profitMinor: decimalToMinor(profit), notDeductibleMinor: 0, dividendsMinor: 0 } : null;
}

/** A list of saved calculations asks for the same years again and again. */
const yearResults = knownUntilWritten<Result | null>();

interface Before {
  companyId: string;
  year: number;
  periodId: string | null;
}

/** The last periods of the fiscal years that bear a year's name, of the asked year those that were over when it began. */
function lastPeriods(db: Db, { companyId, year, periodId }: Before, of: number) {
  if (of === year) return partsBefore(db, companyId, year, periodId);
  const parts = periodsOfFiscalYear(db, companyId, of);
  return parts.length > 1 ? parts : (periodWithYearsEnd(db, companyId, of) ?? []);
}

/** What the books say of the years in which such a taxpayer had them; a profit used up losses that have expired by now. */
function* resultsBefore(
  db: Db,
  asked: Before,
  isTaxpayer: (type: CompanyType) => boolean,
): Steps<readonly BookedYear[]> {
  const { companyId, year } = asked;
  const company = requireCompany(db, companyId);
  const known = yearResults(db);
  const results: BookedYear[] = [];
  for (let of = year - 2 * YEARS_OF_LOSS; of <= year; of++) {
    for (const period of [lastPeriods(db, asked, of)].flat()) {
      if (!isTaxpayer(taxedTypeOn(company, period.endDate))) continue;
      const key = `${companyId} ${period.id}`;
      const result = known.has(key) ? known.get(key) : yield* yearResult(db, companyId, period);
      known.set(key, result ?? null);
      if (result) results.push({ ...result, year: of, part: partOfYear(db, companyId, of, period.id) });
    }
  }
  return results;
}

/** What a corporation has earned in the years before; a person's loss isn't its own. */
export const corporateResultsBefore = (db: Db, asked: Before) =>
  resultsBefore(db, asked, (type) => !corporateTaxExemption(type));

/** What the books have lost and not earned since. What was set off against other income isn't known here (GVK md. 88). */
export function* defterZarari(
  db: Db,
  asked: Before,
  exemptMinor: ReadonlyMap<number, number>,
): Steps<{ years: number[]; figure: Figure } | null> {
  const { companyId, year } = asked;
  if (!isOnePerson(typeInYear(db, companyId, year, asked.periodId))) return null;
  const booked = yield* resultsBefore(db, asked, isOnePerson);
  const results = booked.map(
    ({ year: of, profitMinor, notDeductibleMinor }): YearResult => ({
      year: of,
      resultMinor: profitMinor + notDeductibleMinor - (exemptMinor.get(of) ?? 0),
    }),
  );
  const left = remainingLosses(results, year);
  const untold = untoldYears(results, left, year);
  // A single-entry book leaves them out by itself.
  const ofBalanceSheet = left.some(
    ({ of }) => !bookOf(db, companyId, periodWithYearsEnd(db, companyId, of.year)?.id),
  );
  return left.length
    ? {
        years: left.map(({ of }) => of.year),
        figure: partial(
          fromMinor(sumMinor(left.map(({ leftMinor }) => leftMinor))),
          [],
          [
            'başka gelirden mahsup edilen zarar',
            ...(ofBalanceSheet ? [NOT_DEDUCTIBLE_SINCE] : []),
            ...(untold.length ? [`${untold.join(', ')} kazancı`] : []),
          ],
          'para',
          `Defterlerdeki zarardan sonraki yılların kazancı düşüldü; aynı yıllarda başka gelirden mahsup edilen kısmı${ofBalanceSheet ? ` ve ${NOT_DEDUCTIBLE_SINCE}` : ''} düşülmez (GVK md. 41 ve 88).${exemptFirst(exemptMinor)}`,
        ),
      }
    : null;
}
