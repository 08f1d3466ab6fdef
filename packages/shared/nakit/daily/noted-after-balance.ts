// What was due before the last balances and is noted as moved after them may be in them already: only its day tells.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { payDayOf } from '../../dates/due-day.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { bigIntToMinor, sumMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { lastDayOf } from './held-money.ts';
import { isDayOfNote, type MovedMoney } from './moved-money.ts';

/**
 * The last balance of each account, where it isn't that of the time before. It was typed, so that no statement shows what
 * moved, or it is a statement's, which shows nothing of the days before.
 */
function lastBalances(balances: readonly EngineBalance[]): EngineBalance[] {
  const ofAccounts = Map.groupBy(balances, ({ companyId, currency, bankId, bankAccountId }) =>
    [companyId, currency, bankId, bankAccountId].join(':'),
  );
  return [...ofAccounts.values()].flatMap((own) => {
    const newestFirst = own.toSorted((a, b) => b.balanceDate.localeCompare(a.balanceDate));
    const [last] = newestFirst;
    const before = newestFirst.find(({ balanceDate }) => balanceDate !== last?.balanceDate);
    if (!last || (last.source !== 'manuel' && !last.shownFrom)) return [];
    return last.totalMinor !== before?.totalMinor ? last : [];
  });
}

export function notedAfterBalance(
  moved: readonly MovedMoney[],
  balances: readonly EngineBalance[],
  labeler: Labeler,
): Issue[] {
  const known = lastBalances(balances);
  const inDoubt = moved.flatMap((money) => {
    const { companyId, currency, bankId, bankAccountId, date, withPapers, paidIn, perhapsParts } = money;
    const dueDate = money.dueDate ?? money.instalmentDue;
    if (!dueDate || bankAccountId || withPapers || paidIn || perhapsParts || !isDayOfNote(money)) return [];
    const balance = known.find(
      (row) =>
        // What others owe often comes weeks late, but a bank takes its instalments on their day.
        (!row.shownFrom || (money.instalmentDue && payDayOf(dueDate) < row.shownFrom)) &&
        row.companyId === companyId &&
        row.currency === currency &&
        (!bankId || row.bankId === bankId) &&
        lastDayOf(row) < date &&
        lastDayOf(row) >= payDayOf(dueDate),
    );
    return balance ? { money, balance } : [];
  });
  const groups = Map.groupBy(
    inDoubt,
    ({ money }) => `${money.companyId}:${money.currency}:${money.amountMinor < 0n}`,
  );
  return [...groups.values()].flatMap((own) =>
    own.slice(0, 1).map(({ money: { companyId, currency, amountMinor, source }, balance }) => {
      const isIn = amountMinor > 0n;
      const total = bigIntToMinor(sumMinor(own.map(({ money }) => money.amountMinor)));
      return issue(
        'hareket_gunu_belirsiz',
        'uyari',
        `${labeler.company(companyId)}: vadesi ${formatDateTR(balance.balanceDate)} bakiyesinden önce olan ${own.length} kayıt (${formatMoneyMinor(Math.abs(total), currency)}) daha sonraki bir günde ${isIn ? 'tahsil edildi' : 'ödendi'} girildiği için açılış${isIn ? 'a eklendi' : 'tan düşüldü'}. Para bakiyeden önce hareket ettiyse iki kez sayılıyor: kaydı yeniden açıp bankadaki günüyle girin. O ay kapatıldıysa hesabın bugünkü bakiyesini girin; açılış ondan başlar.`,
        { subjectId: source.id, companyId, sources: own.map(({ money }) => money.source) },
      );
    }),
  );
}
