// What the books said at the end of a tax quarter, for an analysis that reaches beyond it.

import { withoutFirstMonths } from '#engine/analiz/open-books.ts';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { FINISHED_WORK_ACCOUNTS, finishedWorkProfit } from '#shared/analiz/long-term-work.ts';
import { incomeStatementInSteps } from '#shared/analiz/tablolar/income/build.ts';
import type { Steps } from '#shared/data/steps.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { src } from '#shared/money/source-ref.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { muavinSec } from '../../belge/yevmiye/ledger-choice.ts';
import type { Db } from '../../db/connection.ts';
import { forLinesInSteps, type LineFigures } from '../../db/stores/analiz/trial-balance-steps.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../db/stores/analiz/uncosted-sales.ts';
import { missingDays } from '../../db/stores/belge/current-ledger.ts';
import { finishedByVouchers } from '../../db/stores/belge/finished-works.ts';
import { incomeBeginsOn } from '../../db/stores/belge/journal-opening.ts';
import { muavinHesapNetleriInSteps } from '../../db/stores/belge/ledger-totals.ts';
import { reflectedCosts } from '../../db/stores/belge/reflected-costs.ts';
import { DONEM_KARI_KODU, type MizanSatiri, RESULT_AND_MEMO, withOwnMemos } from './analysis.ts';

/**
 * The same list limits the ledger totals and the names read from the trial balance, so both cover
 * the same accounts.
 */
const ACCOUNTS = ['15', ...RESULT_AND_MEMO];

interface QuarterBooks {
  satirlar: MizanSatiri[];
  kar: Figure | null;
  /** Of works over several years that ended until then. */
  finishedWork: Decimal;
}

/** Only the accounting program's own vouchers tell it: they hold all accounts from the year's first day on. */
export function* quarterBooks(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string },
  { startDate, endDate }: Days,
): Steps<QuarterBooks | null> {
  const choice = yield* muavinSec(db, { companyId, periodId });
  if (choice.durum === 'eksik' || choice.muavin.kaynak !== 'yevmiye') return null;
  const { ledger, held, detail } = choice.muavin;
  // A gap anywhere between the first and last day would leave the totals short, so no figures are
  // given at all.
  if (!held || missingDays(held, { from: startDate, to: endDate })) return null;
  const nets = yield* muavinHesapNetleriInSteps(db, ledger, ACCOUNTS, endDate);
  const mizan = guncelMizan(db, companyId, periodId);
  // The vouchers hold the codes alone.
  const knownAs = new Map<string, string>();
  // Fills a map that outlives the call, so names add up over however many batches of rows arrive.
  // Where two rows share a canonical code, the later name wins.
  const name = (rows: readonly LineFigures[]) => {
    for (const { accountCode, accountName } of rows) knownAs.set(canonicalCode(accountCode), accountName);
  };
  if (mizan) yield* forLinesInSteps(db, mizan.id, name, ACCOUNTS);
  const label = `Programdaki fişler · ${formatDateTR(endDate)} gününe kadar`;
  // Each amount gets its own reference to the one ledger batch, dated to the quarter's end.
  const sourceOf = (amount: Decimal) =>
    src('kayit', detail.batch.id, label, { amount, date: endDate, table: 'ledger_batches' });
  const reflected = reflectedCosts(db, mizan, endDate);
  const read = nets.map(({ kod, borcMinor, alacakMinor, netMinor }) => {
    const net = fromMinor(netMinor);
    const borc = fromMinor(borcMinor);
    // Only the credit side of accounts starting with 7 is replaced, and only if reflected costs
    // were found. The net stays as the ledger has it, so for these accounts it need not equal
    // debit less credit.
    const alacak = fromMinor(reflected && kod.startsWith('7') ? reflected(kod) : alacakMinor);
    return { kod, ad: knownAs.get(canonicalCode(kod)) ?? kod, net, borc, alacak, source: sourceOf(net) };
  });
  // The statement below is built from these lines and not from the raw ones, so this step has to
  // come first.
  const satirlar = yield* withOwnMemos(db, mizan, read);
  // The signed net is split into two sides that are never negative: a net of -500 becomes a credit
  // balance of 500 and a debit balance of zero. Codes stand in for names here, so the names found
  // above play no part in the statement.
  const statement = yield* incomeStatementInSteps(
    satirlar.map(({ kod, net }, index) => ({
      rowNo: index + 1,
      accountCode: kod,
      accountName: kod,
      debitBalance: net.gt(0) ? net : ZERO,
      creditBalance: net.lt(0) ? net.neg() : ZERO,
    })),
    mizan && uncostedIn(db, mizan, { startDate, endDate }),
  );
  const profit = statement.available && statement.lines.find(({ itemCode }) => itemCode === DONEM_KARI_KODU);
  const beginsOn = mizan && incomeBeginsOn(db, mizan);
  // The profit stays null when the statement isn't available or lacks the profit line, which keeps
  // an unknown profit apart from a profit of zero. Its sources are replaced by the single ledger
  // reference, since the statement's rows were made up here.
  const kar = profit
    ? settledFigure(
        { ...profit.figure, sources: [sourceOf(profit.amount)] },
        beginsOn && withoutFirstMonths(beginsOn),
      )
    : null;
  // What the vouchers tell of finished works takes precedence; the account totals are read only
  // when they tell nothing, which spares a second pass through the ledger.
  const byVouchers = finishedByVouchers(db, mizan, endDate);
  if (byVouchers) return { satirlar, kar, finishedWork: byVouchers };
  const works = yield* muavinHesapNetleriInSteps(db, ledger, FINISHED_WORK_ACCOUNTS, endDate);
  // Here the signed net goes whole into the debit balance, with the credit balance at zero, unlike
  // the split made for the income statement. The debit and credit totals are passed along beside
  // it.
  const finishedWork = finishedWorkProfit(
    works.map(({ kod, borcMinor, alacakMinor, netMinor }) => ({
      accountCode: kod,
      debitTotal: fromMinor(borcMinor),
      creditTotal: fromMinor(alacakMinor),
      debitBalance: fromMinor(netMinor),
      creditBalance: ZERO,
    })),
  );
  return { satirlar, kar, finishedWork };
}
