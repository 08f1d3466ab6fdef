// Where a company stands with its banks in one currency.
import { addDays } from '../../dates/iso-date.ts';
import { monthOf } from '../../dates/months.ts';
import { sumItems } from '../../money/bucket.ts';
import { combineSum } from '../../money/combine.ts';
import { type Decimal, moneyEquals, ZERO } from '../../money/decimal.ts';
import { type Figure, missing } from '../../money/figure.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoney } from '../../text/display.ts';
import { capitalized } from '../../text/folding.ts';
import type { Labeler } from '../kredi/labeler.ts';
import { isInstallmentProduct, isPastDue, productLabel } from '../kredi/product.ts';
import { isSeparatePaymentProduct } from '../kredi/product-types.ts';
import type { EngineInstallment, EngineLimit, EngineProduct, ProductPayment } from '../kredi/records.ts';
import { productsHeldOn } from '../kredi/scope.ts';
import {
  type Concentration,
  type CrossCheck,
  concentration,
  crossCheckOf,
  ONE_KURUS,
} from '../limit/concentration.ts';
import {
  banksByLimit,
  type FindeksBalances,
  type FindeksBank,
  findeksAge,
  findeksBalances,
  lapsedText,
  overrunsOf,
  unreportedBank,
} from '../limit/findeks.ts';
import { FINDEKS_MAX_AGE_DAYS } from '../limit/thresholds.ts';
import type { Allocation, AllocationLine } from './allocation.ts';
import { currentRisk } from './current-risk.ts';
import { allocateProducts } from './monthly-report.ts';

/** From the day of the analysis to this many days after it, both included. */
const NEAR_DAYS = 30;

/**
 * The lists may hold more than the analysis is about, such as products in other currencies:
 * `banksInOtherCurrencies` needs those to tell when a lira report covers more than the lira
 * products.
 */
export interface RiskAnalysisInput {
  products: readonly EngineProduct[];
  installments: readonly EngineInstallment[];
  payments: readonly ProductPayment[];
  limits: readonly EngineLimit[];
  labeler: Labeler;
  /** "all" for the group. */
  companyId: string;
  /** The group has companies whose products aren't here, though its reported risk holds them. */
  isPartOfGroup?: boolean;
  currency: string;
  asOf: string;
}

/**
 * A bank's reported limit and risk, with its name and the comparison against the product records.
 */
type AnalysedBank = FindeksBank & { name: string; crossCheck: CrossCheck };

export interface RiskAnalysis {
  productCount: number;
  findeks: Omit<FindeksBalances, 'banks'> & { banks: AnalysedBank[] };
  crossCheck: CrossCheck;
  concentration: Record<'findeks' | 'product', Concentration>;
  near: Record<'installments' | 'products', Figure>;
  /** The count is of instalments and of products past their maturity. */
  overdue: { installments: Figure; products: Figure; count: number };
  issues: Issue[];
}

/** The lines of one origin that `keeps` takes; a product that couldn't be spread may hold more of them. */
function dueSum(
  allocations: readonly Allocation[],
  origin: AllocationLine['origin'],
  keeps: (dueDate: string) => boolean,
) {
  // Chooses by the kind of product and not by its lines, so that a product with a reason but no
  // lines still reaches the sum it belongs to.
  const own = allocations.filter(({ product }) => isInstallmentProduct(product) === (origin === 'taksit'));
  // A product with a reason adds one more item marked as unknown, even when some of its lines are
  // counted, so that the sum doesn't pass for complete. Only product lines take over the estimated
  // mark of the current risk, since instalment lines come from the plan.
  return sumItems(
    own.flatMap(({ product, lines, reason, source, current, currentEstimated }) => [
      ...lines
        .filter(({ dueDate }) => dueDate && keeps(dueDate))
        .map((line) => ({
          amount: line.amount,
          sources: [line.source],
          estimated: origin === 'urun' && currentEstimated,
        })),
      ...(reason
        ? [{ amount: current, sources: [source], unknown: `${product.productType} vadesi veya tutarı` }]
        : []),
    ]),
  );
}

/**
 * Exported because the debt service card recognises this exact text in a figure's note and picks
 * its advice by it.
 */
export const NO_PRODUCTS = 'Açık banka ürünü kaydı olmadığı için borç servisi bilinmiyor.';

const REPORT_OF_ALL_CURRENCIES = 'Bankanın lira raporu dövizli ürünleri de kapsadığı için fark hesaplanmadı.';
const REPORT_OF_WHOLE_GROUP =
  'Grubun Findeks riski, yetkinizde olmayan şirketleri de kapsadığı için fark hesaplanmadı.';

/** Reports state every credit in lira, unless the bank has a record in the credit's own currency. */
function banksInOtherCurrencies({ currency, ...input }: RiskAnalysisInput): ReadonlySet<string> {
  // Only an analysis in lira can be disturbed by reports that state foreign credits in lira.
  if (currency !== 'TRY') return new Set();
  const payments = Map.groupBy(input.payments, ({ productId }) => productId);
  // Keeps a foreign product when its bank has no limit record for the same company and currency
  // and its risk isn't known to be zero. An unknown risk has no value, so `isZero` isn't reached
  // and the product counts.
  const others = productsHeldOn(input, input.asOf).filter(
    (product) =>
      product.currency !== currency &&
      !input.limits.some(
        (limit) =>
          limit.bankId === product.bankId &&
          limit.companyId === product.companyId &&
          limit.currency === product.currency,
      ) &&
      !currentRisk(product, input.asOf, payments.get(product.id), input.labeler).value?.isZero(),
  );
  return new Set(others.map(({ bankId }) => bankId));
}

/**
 * A negative rest means that the product records add up to more than the report, a positive one
 * that the report holds more. The sign decides which side the user is told to correct.
 */
const restAdvice = (rest: Decimal): string =>
  rest.lessThan(0)
    ? 'ödenen tutarı kaydedin, taksitli kredinin güncel riskini düzeltin, biten ürünü kapatın ya da raporu güncelleyin.'
    : 'eksik ürünü girin ya da raporu güncelleyin.';

/** A product leaves the product risk at its maturity, while the bank goes on reporting it; its report doesn't know what was drawn later. */
function differenceAdvice(difference: Decimal, expired: Figure, drawn: Decimal, currency: string): string {
  const overdue = expired.value ?? ZERO;
  const causes = [
    overdue.greaterThan(0) &&
      `Vadesi geçmiş ürünlerin ${formatMoney(overdue, currency)} bakiyesi ürün riskine katılmaz: borç ödendiyse ödemeyi kaydedin, teminat mektubu iade edildiyse ürünü kapatın, süre uzatıldıysa vadeyi düzeltin.`,
    drawn.greaterThan(0) &&
      `Rapordan sonra kullanılan ${formatMoney(drawn, currency)} raporda yok; boş limit o kadar daha azdır. Bankanın yeni raporunu girin.`,
  ].filter(Boolean);
  // Takes out what the two known causes explain. With a difference of 70, 100 of expired products
  // and 30 drawn since the report, the rest is 70 − 100 + 30 = 0, and the causes alone are named.
  const rest = difference.minus(overdue).plus(drawn);
  // With no known cause the advice stands as a sentence of its own, hence the capital; below it
  // continues one.
  if (!causes.length) return capitalized(restAdvice(rest));
  // A rest within one kuruş counts as zero and gets no advice.
  return [
    ...causes,
    ...(moneyEquals(rest, ZERO, ONE_KURUS) ? [] : [`Kalan fark için ${restAdvice(rest)}`]),
  ].join(' ');
}

/**
 * Turns what is known of one reported bank into issues. `expired` is the sum of its products past
 * maturity and serves only to explain a difference.
 */
function bankIssues(bank: AnalysedBank, expired: Figure, currency: string): Issue[] {
  const { bankId, name, sources, crossCheck } = bank;
  const about = { bankId, sources };
  const drawn = bank.drawnSince.get(currency) ?? ZERO;
  // A figure without a value explains itself in its note. A note that is already among the
  // conflicts is left out, so that it isn't raised a second time as a mere gap.
  const gaps = [bank.limit, bank.risk].flatMap(({ value, note }) =>
    value || !note || bank.conflicts.includes(note) ? [] : note,
  );
  const issues = [
    ...bank.conflicts.map((note) => issue('findeks_celiski', 'hata', note, about)),
    ...gaps.map((note) => issue('findeks_eksik', 'uyari', note, about)),
  ];
  issues.push(...bank.fullLimits.map((note) => issue('limit_dolu', 'uyari', `${name}: ${note}`, about)));
  issues.push(
    ...overrunsOf(bank, currency).map((text) => issue('limit_asimi', 'hata', `${name}: ${text}`, about)),
  );
  if (bank.lapsedOn) {
    const advice = 'Yenilendiyse takip kaydını “Tamamlandı” yapın ya da bankanın yeni raporunu girin.';
    issues.push(issue('limit_suresi_gecti', 'uyari', `${lapsedText(name, bank.lapsedOn)} ${advice}`, about));
  }
  // Other states of the comparison, such as one that couldn't be made, raise no issue here.
  if (crossCheck.status === 'farkli') {
    // The message shows the size of the difference without its sign, while the advice gets the
    // signed value, because its direction decides the wording.
    const difference = crossCheck.difference.value ?? ZERO;
    const message = `${name}: Findeks riski ile ürün kayıtlarındaki risk arasında ${formatMoney(difference.abs(), currency)} fark var. ${differenceAdvice(difference, expired, drawn, currency)}`;
    issues.push(issue('findeks_urun_farki', 'uyari', message, about));
  }
  return issues;
}

/**
 * Reports whose age or date makes them doubtful. One bank can get both issues, as its oldest
 * report may be stale while another has a future date.
 */
function ageIssues(input: RiskAnalysisInput, banks: readonly AnalysedBank[]): Issue[] {
  return findeksAge(input.limits, input.asOf, input).flatMap(
    ({ bankId, oldest, oldestAgeDays, stale, futureDates }) => {
      const name = input.labeler.bank(bankId);
      // The age check may name a bank that isn't among those passed in; its issue then has no
      // sources.
      const about = { bankId, sources: banks.find((bank) => bank.bankId === bankId)?.sources ?? [] };
      // Built for each bank whether or not it is used, hence the fallback for a missing `oldest`.
      const old = `${name}: ${formatDateTR(oldest ?? '')} tarihli Findeks verisi ${oldestAgeDays} günlük; ${FINDEKS_MAX_AGE_DAYS.value} günden eski veri güncel sayılmaz.`;
      const early = `${name}: rapor tarihi bugünden sonra görünüyor; tarihi kontrol edin.`;
      return [
        ...(stale ? [issue('findeks_eski', 'uyari', old, about)] : []),
        ...(futureDates ? [issue('findeks_ileri_tarih', 'uyari', early, about)] : []),
      ];
    },
  );
}

/**
 * A debt with past due lines gets an error that counts them, and a gap in its data adds a warning
 * of its own.
 */
function productIssues(
  { product, source, reason, unknownAmount, lines }: Allocation,
  labeler: Labeler,
): Issue[] {
  const about = {
    subjectId: product.id,
    bankId: product.bankId,
    companyId: product.companyId,
    sources: [source],
  };
  const label = productLabel(product, labeler);
  // The reason of the spread goes first, as it is the more exact; the general text serves a
  // product that was spread although its current risk is unknown.
  const gap = reason || (unknownAmount && 'Güncel risk ve kullanılan tutar girilmemiş.');
  const overdue = lines.filter((line) => line.bucket === 'gecmis');
  // The end of such a product is no unpaid debt, so it gives a warning about returning or
  // extending it in place of the error. The early return also leaves out the gap.
  if (overdue.length && isSeparatePaymentProduct(product))
    return [
      issue(
        'suresi_dolmus',
        'uyari',
        `${label}: süresi ${formatDateTR(product.maturityDate ?? '')} gününde doldu. Bankaya iade edildiyse ürünü kapatın, uzatıldıysa vadeyi düzeltin.`,
        about,
      ),
    ];
  return [
    ...(overdue.length
      ? [
          issue(
            'vadesi_gecmis',
            'hata',
            `${label}: vadesi geçmiş ${overdue.length} ödenmemiş kalem var.`,
            about,
          ),
        ]
      : []),
    ...(gap ? [issue('urun_eksik', 'uyari', `${label}: ${gap}`, about)] : []),
  ];
}

/**
 * Spreads the products over their due dates, groups them by bank and sets each bank's reported
 * risk against the risk of its products. The near and overdue sums, the concentration and the
 * issues all come from the same allocations, so they speak of the same products.
 */
export function analyzeBankRisk(input: RiskAnalysisInput): RiskAnalysis {
  const { asOf, currency, labeler } = input;
  // The window has no end. The near and overdue sums go by the due date itself, so where the
  // window starts doesn't change them.
  const allocations = allocateProducts({ ...input, startMonth: monthOf(asOf) });
  const paymentsOf = Map.groupBy(input.payments, (payment) => payment.productId);
  // Also tells which banks have products, including those without a limit record.
  const ofBank = Map.groupBy(allocations, ({ product }) => product.bankId);
  // Recalculates from the products, since an allocation keeps zero for an unknown risk and would
  // hide the gap from the sum. The default serves a bank with a limit but no products.
  const riskOf = (own: readonly Allocation[] = []) =>
    combineSum(
      own.map(({ product }) => currentRisk(product, asOf, paymentsOf.get(product.id), labeler)),
      'para',
      'Ürün riski',
    );

  const inOthers = banksInOtherCurrencies(input);
  // Gives the reason why a difference would mislead, or null when it can be calculated. A group
  // seen in part comes first, as it affects each bank alike.
  const whyNot = (bankIds: readonly string[]) => {
    if (input.isPartOfGroup) return REPORT_OF_WHOLE_GROUP;
    return bankIds.some((bankId) => inOthers.has(bankId)) ? REPORT_OF_ALL_CURRENCIES : null;
  };
  const findeks = findeksBalances(input.limits, input.companyId, currency, labeler);
  // Used for banks with and without a limit record, so both get the same comparison and shape.
  const analysed = (bank: FindeksBank): AnalysedBank => ({
    ...bank,
    name: labeler.bank(bank.bankId),
    crossCheck: crossCheckOf(bank.risk, riskOf(ofBank.get(bank.bankId)), whyNot([bank.bankId])),
  });
  const banks = banksByLimit(findeks.banks, labeler).map(analysed);
  // Banks that have products but no limit record in this analysis. They are listed after the
  // others and get their own issue in place of those of `bankIssues`.
  const unreported = [...ofBank.keys()].filter((bankId) => !banks.some((bank) => bank.bankId === bankId));
  // For 2025-03-01 the last near day is 2025-03-31: a debt due that day is near, one due on
  // 2025-04-01 isn't.
  const lastNearDay = addDays(asOf, NEAR_DAYS);
  const isOverdue = (dueDate: string) => isPastDue(dueDate, asOf);
  // At the end of a guarantee nothing is to be paid.
  const debts = allocations.filter(({ product }) => !isSeparatePaymentProduct(product));
  // Leaves out what is overdue, so no line is counted in both sums. The dates are compared as
  // text, which needs the year-first form.
  const isNear = (dueDate: string) => !isOverdue(dueDate) && dueDate <= lastNearDay;
  // Without any product the answer is unknown and not zero. The test looks at the products handed
  // in, not at the allocations.
  const dueOf = (...[origin, keeps]: [AllocationLine['origin'], typeof isNear]): Figure =>
    input.products.length
      ? dueSum(debts, origin, keeps)
      : missing(NO_PRODUCTS, [], ['Banka ürünleri'], 'para');

  // `near` and `overdue` are built from `debts`, while the expired sum handed to `bankIssues`
  // includes guarantees: a bank may go on reporting those, so they can explain a difference.
  return {
    productCount: allocations.length,
    // The products' total holds theirs, too.
    findeks: {
      ...findeks,
      banks: [...banks, ...unreported.map((bankId) => analysed(unreportedBank(bankId, findeks, labeler)))],
    },
    crossCheck: crossCheckOf(findeks.risk, riskOf(allocations), whyNot(banks.map(({ bankId }) => bankId))),
    concentration: {
      findeks: concentration(banks.map(({ bankId, name, risk }) => ({ bankId, name, value: risk }))),
      product: concentration(
        [...ofBank].map(([bankId, own]) => ({ bankId, name: labeler.bank(bankId), value: riskOf(own) })),
      ),
    },
    near: {
      installments: dueOf('taksit', isNear),
      products: dueOf('urun', isNear),
    },
    overdue: {
      installments: dueOf('taksit', isOverdue),
      products: dueOf('urun', isOverdue),
      count: debts.flatMap(({ lines }) => lines).filter((line) => line.bucket === 'gecmis').length,
    },
    issues: [
      ...banks.flatMap((bank) =>
        bankIssues(bank, dueSum(ofBank.get(bank.bankId) ?? [], 'urun', isOverdue), currency),
      ),
      ...ageIssues(input, banks),
      ...unreported.map((bankId) =>
        issue(
          'limit_kaydi_yok',
          'bilgi',
          `${labeler.bank(bankId)}: ${currency} ürünü var ancak limit kaydı yok.`,
          {
            bankId,
            sources: [{ kind: 'kayit', id: bankId, label: labeler.bank(bankId), table: 'bank_limits' }],
          },
        ),
      ),
      ...allocations.flatMap((allocation) => productIssues(allocation, labeler)),
    ],
  };
}
