// What the program's own screens hold of an item of the cross-check.
import { type RecordedSide, totalOf } from '#engine/kaynak/cross-check.ts';
import { bearsInterest } from '#shared/banka/kredi/product.ts';
import { findProductType, paysSellers } from '#shared/banka/kredi/product-types.ts';
import { findeksBalances } from '#shared/banka/limit/findeks.ts';
import { FINDEKS_MAX_AGE_DAYS } from '#shared/banka/limit/thresholds.ts';
import { currentRisk, currentRiskValue } from '#shared/banka/risk/current-risk.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { CROSS_CHECK_LOAN_PRODUCTS } from '#shared/kaynak/capraz/items.ts';
import { accountBalances } from '#shared/nakit/daily/balances.ts';
import { chequeSummary } from '#shared/nakit/daily/totals.ts';
import { wasOpenCheque } from '#shared/nakit/records/cheques.ts';
import { toEngineBalance, toEngineCheque } from '#shared/nakit/records/engine-records.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { loadRiskData } from '../../banka/risk/risk-data.ts';
import type { Db } from '../../db/connection.ts';
import type { ProductRow } from '../../db/stores/banka/products.ts';
import { accountsWithoutBalance, latestCashBalances } from '../../db/stores/nakit/account-balances.ts';
import { listCheques } from '../../db/stores/nakit/cheques.ts';
import type { HandlerContext } from '../../router/context.ts';
import { inLira, joined, LIRA, none, notOfTheDay } from './side-figures.ts';

/** A company's own records, as they were on a day. */
interface Records {
  db: Db;
  companyId: string;
  /**
   * An ISO day; the comparisons below rely on such texts sorting by date.
   */
  asOf: string;
}

type RiskData = ReturnType<typeof loadRiskData>;

/**
 * A missing date becomes an empty text, which sorts before every day, so an undated record does
 * not count as later. Neither does one of the same day.
 */
const isLater = (date: string | null, asOf: string) => (date ?? '') > asOf;

/** What the books hold on the accounts of bank loans, whatever the user calls it. */
function isBankLoan(product: Pick<ProductRow, 'cashNoncash' | 'productType'>): boolean {
  // A type that is known is judged by the fixed list alone. For one that the user made up, its
  // nature decides: it must bear interest and must not pay sellers.
  const type = findProductType(product.productType);
  return type
    ? CROSS_CHECK_LOAN_PRODUCTS.includes(type.name)
    : bearsInterest(product) && !paysSellers(product);
}

export function balancesSide(
  { db, companyId, asOf }: Records,
  labeler: RiskData['labeler'],
  inBank: boolean,
  hasMoved: boolean,
): RecordedSide {
  const [what, name, noun] = inBank
    ? ['TL banka bakiyesi', 'Banka bakiyesi', 'hesapları']
    : ['banka dışı (kasa) TL bakiye', 'Kasa bakiyesi', 'bakiyeleri'];
  const day = formatDate(asOf);
  // Balances entered for later days are left out here, so the side can be drawn up for a day in
  // the past.
  const rows = latestCashBalances(db, { companyIds: [companyId], to: asOf }).map(toEngineBalance);
  const accounts = accountBalances(rows, asOf, { companyId, labeler }).accounts.filter(
    ({ bankId }) => Boolean(bankId) === inBank,
  );
  const nothing = none(`Bakiye ve Bloke ekranında ${day} tarihine kadar ${what} kaydı yok.`, name);
  // Asked only for banks, and only when at least one account has a balance. With none at all, the
  // plain message that there is no record says enough.
  const unknown = inBank && accounts.length ? accountsWithoutBalance(db, companyId, rows, asOf) : [];
  // Accounts without a balance go in as parts without a figure instead of being dropped, so the
  // gap is not taken for a zero.
  const side = inLira(
    [
      ...accounts.map(({ currency, total }) => ({ currency, figure: total })),
      ...unknown.map(({ currency, label }) => ({ currency, figure: none(`${label} bakiyesi yok.`) })),
    ],
    name,
    noun,
    nothing,
  );
  const old = accounts.filter(({ stale }) => stale).length;
  const age =
    old > 0 &&
    `${old} hesabın en yeni bakiye kaydı ${day} tarihinden eski; Bakiye ve Bloke ekranında güncelleyin.`;
  const gap =
    unknown.length > 0 &&
    `Bakiyesi girilmemiş hesaplar: ${unknown.map(({ label }) => label).join(', ')}; Bakiye ve Bloke ekranında girin.`;
  // Either reason is enough: a balance older than the day, or books that have moved since, which
  // the caller finds out and passes in.
  return {
    figure: old || hasMoved ? notOfTheDay(side.figure, asOf, 'bakiye') : side.figure,
    note: joined(side.note, gap, age),
  };
}

export function chequesSide(
  { db, companyId, asOf }: Records,
  wanted: 'alinan' | 'yazilan',
  screen: string,
): RecordedSide {
  const day = formatDate(asOf);
  // Openness is judged for the day in question, not by today's status.
  const open = listCheques(db, { companyIds: [companyId] }).filter((cheque) => wasOpenCheque(cheque, asOf));
  // The status is set to portfolio for each, since today's may be a later one. A cheque that was
  // open on 31 March and paid on 5 April must still count for 31 March.
  const summary = chequeSummary(
    open.map((cheque) => toEngineCheque({ ...cheque, status: 'portfoy' })),
    { companyId },
  );
  // A direction without cheques may be absent from the summary; the empty list then leads to the
  // message that there is no record.
  const parts = summary.find(({ direction }) => direction === wanted)?.byCurrency ?? [];
  const side = inLira(
    parts,
    screen,
    'çekler',
    none(`${screen} ekranında ${day} günü portföyde olan TL çek kaydı yok.`, `${screen} portföyü`),
  );
  // Entered since, it may have come since.
  const isUndated = open.some(
    ({ direction, issueDate, createdAt }) =>
      direction === wanted && !issueDate && isLater(localDateIso(new Date(createdAt)), asOf),
  );
  // Only undated cheques of the wanted direction that were entered after the day raise doubt. For
  // 31 March, one entered on 3 April does so and one entered on 20 March does not.
  return isUndated
    ? {
        figure: notOfTheDay(side.figure, asOf, 'çek portföyü'),
        note: joined(
          side.note,
          `Düzenleme tarihi yazılmamış çeklerin ${day} günü portföyde olup olmadığı bilinmiyor.`,
        ),
      }
    : side;
}

export function loansSide(
  { products, installments, payments, labeler }: RiskData,
  asOf: string,
  now: HandlerContext['now'],
): RecordedSide {
  const day = formatDate(asOf);
  // A loan without a date of use stays in, because isLater takes a missing date as not later.
  const loans = products.filter((product) => isBankLoan(product) && !isLater(product.usedDate, asOf));
  const side = inLira(
    loans.map((product) => ({
      currency: product.currency,
      figure: currentRisk(product, asOf, payments, labeler),
    })),
    'Kayıtlı kredi riski',
    'krediler',
    none('Ürün Bazlı Riskler ekranında TL nakit kredi kaydı yok.', 'Kredi ürünleri'),
  );
  // Stands in for loans without any date: their risk is taken as today's, so it is in doubt for a
  // past day but not for today.
  const today = localDateIso(new Date(now));
  // The day of the risk comes first, then that of use. A risk dated 10 April cannot speak for 31
  // March and marks the whole side.
  const hasChanged = loans.some(({ riskDate, usedDate }) => isLater(riskDate ?? usedDate ?? today, asOf));
  const change = hasChanged && `Kredilerin bir bölümünün riski ${day} gününden sonraya ait ya da tarihsiz.`;
  // The books hold a loan until it is paid; the current risk lets go of it at its maturity.
  const hasUnpaid = loans.some((product) => currentRiskValue(product, asOf, payments).expiredBalance?.gt(0));
  const unpaid = hasUnpaid && 'Vadesi geçmiş kredilerin ödenmemiş bakiyesi güncel riske girmez.';
  // Holds the loans not yet repaid on the day, each with the day of its risk. One repaid after the
  // day is still in. An undated loan gets an empty text, before which no due date falls.
  const since = new Map(
    loans
      .filter(({ repaidOn, repaidPrincipal }) => !repaidPrincipal && (!repaidOn || repaidOn > asOf))
      .map(({ id, riskDate, usedDate }) => [id, riskDate ?? usedDate ?? '']),
  );
  // Looks for a payment on an instalment that fell due after the day of the risk, such as one due
  // 15 March for a risk of 1 March. The test is against undefined because the empty text of an
  // undated loan is a valid entry and must not be skipped.
  const hasPaidPart = installments.some(({ productId, dueDate, paidMinor }) => {
    const riskDay = since.get(productId);
    return riskDay !== undefined && paidMinor > 0n && dueDate > riskDay;
  });
  const paidPart =
    hasPaidPart &&
    'Tutarı taksitleriyle tutmayan kredilerde ödenen taksitler güncel riski azaltmaz; ürünün riskini bankanın bildirdiği kalan anaparayla güncelleyin.';
  // A type that is not known keeps the name that the user gave it.
  const named = loans.map(({ productType }) => findProductType(productType)?.name ?? productType);
  // The fixed list comes first and the set removes names that occur in both, so the note also
  // covers the user's own types.
  const kinds = `Kayıtlı taraf ${[...new Set([...CROSS_CHECK_LOAN_PRODUCTS, ...named])].join(', ')} ürünlerinin güncel riskidir; kısa / uzun vade ayrımı kayıtlarda tutulmaz.`;
  // One of the three doubts is enough to mark the figure, while the note names each that applies.
  return {
    figure:
      hasChanged || hasUnpaid || hasPaidPart ? notOfTheDay(side.figure, asOf, 'kredi riski') : side.figure,
    note: joined(side.note, change, unpaid, paidPart, kinds),
  };
}

export function findeksSide({ limits, labeler }: RiskData, companyId: string, asOf: string): RecordedSide {
  const day = formatDate(asOf);
  const { banks } = findeksBalances(limits, companyId, LIRA, labeler);
  const risks = banks.map(({ cash }) => cash.risk);
  const name = 'Findeks nakit riski';
  // Without a bank there is no total rather than a total of zero, which would read as a company
  // without debt.
  const total = risks.length
    ? totalOf(risks, name)
    : none('Limit ve Findeks ekranında TL limit kaydı yok.', name);
  // A report from after the day may hold risks that arose later, so it cannot confirm that day's
  // books.
  const isLate = limits.some(({ currency, reportDate }) => currency === LIRA && isLater(reportDate, asOf));
  // One old report among the banks is enough. An age equal to the limit still passes, and a date
  // whose distance cannot be told counts as zero days.
  const isOld = banks.some(({ reportDates }) =>
    reportDates.some((date) => (daysBetween(date, asOf) ?? 0) > FINDEKS_MAX_AGE_DAYS.value),
  );
  // holdsMore is set in every case, since these risks go beyond bank loans, and the last sentence
  // of the note tells the user so.
  return {
    figure: isLate || isOld ? notOfTheDay(total, asOf, 'Findeks raporu') : total,
    holdsMore: true,
    note: joined(
      isLate && `Findeks raporu ${day} gününden sonraya ait.`,
      isOld && `Findeks raporu ${day} günü için eski.`,
      'Findeks nakit riski kredi kartı, DBS ve diğer nakit riskleri de içerir; muhasebedeki banka kredileri hesaplarıyla birebir aynı olmayabilir.',
    ),
  };
}
