// What the balances from which a forecast starts hold twice, or lack, beside the payments that it expects.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { productLabel, productSource, productSpan } from '../../banka/kredi/product.ts';
import type { EngineProduct } from '../../banka/kredi/records.ts';
import { bringsMoney, takesPlaceOf } from '../../banka/kredi/refinanced.ts';
import { holdsOn } from '../../dates/span.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { dueDescription } from '../periods/maturity-calendar.ts';
import type { AccountView } from './balances.ts';
import type { DuePayment } from './due-payments.ts';
import type { MovedMoney } from './moved-money.ts';
import { renewedMinorOf } from './renewed-loans.ts';

interface Forecast {
  products: readonly EngineProduct[];
  dueItems: readonly DuePayment[];
  asOf: string;
  companyId?: string;
  /** The last day of which it expects payments. */
  lastDay: string;
  movedMoney: readonly MovedMoney[];
  labeler: Labeler;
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
    const own = accounts.filter((one) => one.companyId === product.companyId && one.currency === currency);
    const ofBank = own.filter(({ bankId }) => bankId === product.bankId);
    const possible = ofBank.length ? ofBank : own;
    if (!own.length || possible.some(({ row }) => row.balanceDate >= usedDate)) return [];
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
  ...overdraftsInBalances(forecast),
];
