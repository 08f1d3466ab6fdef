// What the balances from which a forecast starts hold twice, or lack, beside the payments that it expects.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { isInstallmentProduct, productLabel, productSource, productSpan } from '../../banka/kredi/product.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { bringsMoney, takesPlaceOf } from '../../banka/kredi/refinanced.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { holdsOn } from '../../dates/span.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor, sumMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { repaidWithInterest } from '../ekstre/repayment.ts';
import { dueDescription } from '../periods/maturity-calendar.ts';
import type { AccountView } from './balances.ts';
import type { DuePayment } from './due-payments.ts';
import type { MovedMoney } from './moved-money.ts';
import type { UnexplainedMovement } from './paid-in-parts.ts';
import { renewedMinorOf } from './renewed-loans.ts';

interface Forecast {
  products: readonly EngineProduct[];
  dueItems: readonly DuePayment[];
  asOf: string;
  companyId?: string;
  /** The last day of which it expects payments. */
  lastDay: string;
  movedMoney: readonly MovedMoney[];
  movements: () => readonly UnexplainedMovement[];
  labeler: Labeler;
}

/** Whether the balances of the product's bank, or else of its company, hold what moved on the day; true where there are none. */
function wasBalanceTaken(
  accounts: readonly AccountView[],
  { companyId, bankId, currency }: EngineProduct,
  day: string,
): boolean {
  const own = accounts.filter((one) => one.companyId === companyId && one.currency === currency);
  const ofBank = own.filter((one) => one.bankId === bankId);
  const possible = ofBank.length ? ofBank : own;
  return !own.length || possible.some(({ row }) => row.balanceDate >= day);
}

/** Loans that were used after the last balance of their bank, or else of their company: the opening lacks what they brought. */
const unheldLoans = (
  accounts: readonly AccountView[],
  { products, asOf, companyId, movedMoney, labeler }: Forecast,
): Issue[] =>
  products.flatMap((product) => {
    const { usedDate, usedAmountMinor, currency } = product;
    const renewedMinor = renewedMinorOf(product, movedMoney);
    const minor = (usedAmountMinor ?? 0n) - renewedMinor;
    if (!usedDate || minor <= 0n || !bringsMoney(product) || !holdsOn(productSpan(product), asOf)) return [];
    if (companyId && product.companyId !== companyId) return [];
    if (wasBalanceTaken(accounts, product, usedDate)) return [];
    // Whoever closes a restructured loan without a payment leaves open whether all of the new one went to it.
    const replaces = products.some(
      (old) => old.status === 'kapali' && !renewedMinor && takesPlaceOf(product, old, null),
    );
    return issue(
      'kredi_parasi_bakiyede_yok',
      'uyari',
      `${productLabel(product, labeler)}: ${formatDateTR(usedDate)} tarihinde ${renewedMinor ? 'kapanan kredinin üstünde ' : ''}kullanılan ${formatMoneyMinor(minor, currency)} son bakiyeden sonradır, bu yüzden açılışta yoktur; geri ödemesi ise plandadır. ${replaces ? 'Aynı gün kapatılan kredinin yerine geçtiyse hesaba para gelmemiştir ve açılış doğrudur; fazlası hesaba geçtiyse' : 'Hesaba geçtiyse'} güncel bakiyeyi girin.`,
      {
        subjectId: product.id,
        companyId: product.companyId,
        bankId: product.bankId,
        sources: [productSource(product, labeler, fromMinor(minor))],
      },
    );
  });

/** Loans that were closed after the last balance of their bank, though no payment says what was paid back. */
const endedUnpaid = (
  accounts: readonly AccountView[],
  { products, companyId, movedMoney, movements, labeler }: Forecast,
): Issue[] =>
  products.flatMap((product) => {
    const { status, usedDate, closedFrom, maturityDate } = product;
    if (status !== 'kapali' || !closedFrom || !bringsMoney(product)) return [];
    if (companyId && product.companyId !== companyId) return [];
    // Banks take what is due on its day, also where the record is closed later. A plan's last instalment is paid as one of it.
    const isDue = maturityDate !== null && payDayOf(maturityDate) <= closedFrom;
    if (isInstallmentProduct(product) && (isDue || !maturityDate)) return [];
    const paid = movedMoney.filter(({ productId }) => productId === product.id);
    const owedMinor = product.currentRiskMinor ?? product.usedAmountMinor ?? 0n;
    if (owedMinor + sumMinor(paid.map(({ amountMinor }) => amountMinor)) <= 0n) return [];
    if (wasBalanceTaken(accounts, product, isDue ? payDayOf(maturityDate) : closedFrom)) return [];
    if (products.some((next) => takesPlaceOf(next, product, null))) return [];
    const repayment = { ...product, paidDate: closedFrom, amountMinor: owedMinor, borrowedOn: usedDate };
    if (repaidWithInterest([repayment], new Map(), movements).size) return [];
    return issue(
      'kredi_odemesi_yok',
      'uyari',
      `${productLabel(product, labeler)}: ${formatDateTR(closedFrom)} tarihinde, borcunun ödemesi yazılmadan kapatıldı. Son bakiyeden sonra ödendiyse açılıştan düşülmemiştir; güncel bakiyeyi girin.`,
      {
        subjectId: product.id,
        companyId: product.companyId,
        bankId: product.bankId,
        sources: [productSource(product, labeler, fromMinor(owedMinor))],
      },
    );
  });

/** Overdrafts that the opening holds as a balance, so that no payment is expected for them. */
const overdraftsInBalances = ({ dueItems, lastDay, labeler }: Forecast): Issue[] =>
  dueItems
    .filter(({ isInBalance, payDay }) => isInBalance && payDay && payDay <= lastDay)
    .map((item) =>
      issue(
        'eksi_bakiye_iki_kez',
        'bilgi',
        `${dueDescription(item, labeler)}: borç, hesabın bakiyesiyle açılışta sayılıyor; ödemelere bir kez daha eklenmedi. Bakiyesi girilmemiş başka bir hesabın borcuysa o hesabın bakiyesini girin.`,
        {
          subjectId: item.productId,
          companyId: item.companyId,
          bankId: item.bankId,
          sources: item.sources,
        },
      ),
    );

export const openingIssues = (accounts: readonly AccountView[], forecast: Forecast): Issue[] => [
  ...unheldLoans(accounts, forecast),
  ...endedUnpaid(accounts, forecast),
  ...overdraftsInBalances(forecast),
];
