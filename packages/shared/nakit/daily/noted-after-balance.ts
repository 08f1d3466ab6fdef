// What was due before the last balances and is noted as moved after them may be in them already: only its day tells.
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { type Issue, issue } from '../../money/issue.ts';
import { bigIntToMinor, sumMinor } from '../../money/minor.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import type { EngineBalance } from '../records/engine-records.ts';
import { accountBalances, unheldOf } from './balances.ts';
import type { MovedMoney } from './moved-money.ts';

/**
 * Sorts out the moved money that the opening may count twice and turns it into one warning per
 * company, currency and direction. Accounts as of the given day go to unheldOf currency by
 * currency, and only its perhapsHeld part is reported.
 */
export function notedAfterBalance(
  moved: readonly MovedMoney[],
  balances: readonly EngineBalance[],
  { asOf, labeler }: { asOf: string; labeler: Labeler },
): Issue[] {
  const { accounts } = accountBalances(balances, asOf);
  // Currencies come from the accounts, so a move in a currency without an account raises no
  // warning here.
  const inDoubt = [...Map.groupBy(accounts, ({ currency }) => currency)].flatMap(
    ([currency, own]) => unheldOf(own, moved, currency).perhapsHeld,
  );
  // The sign is in the key so that money in and money out never net: 500 and -200 of one company
  // make two groups.
  const groups = Map.groupBy(
    inDoubt,
    ({ companyId, currency, amountMinor }) => `${companyId}:${currency}:${amountMinor < 0n}`,
  );
  // A group has at least one entry, so slice yields exactly one issue, with the first entry as its
  // subject.
  return [...groups.values()].flatMap((own) =>
    own.slice(0, 1).map(({ companyId, currency, amountMinor, source }) => {
      const isIn = amountMinor > 0n;
      const total = bigIntToMinor(sumMinor(own.map((money) => money.amountMinor)));
      return issue(
        'hareket_gunu_belirsiz',
        'uyari',
        `${labeler.company(companyId)}: vadesi son bakiyeden önce olan ${own.length} kayıt (${formatMoneyMinor(Math.abs(total), currency)}) daha sonraki bir günde ${isIn ? 'tahsil edildi' : 'ödendi'} girildiği için açılış${isIn ? 'a eklendi' : 'tan düşüldü'}. Para bakiyeden önce hareket ettiyse iki kez sayılıyor: kaydı yeniden açıp bankadaki günüyle girin. O ay kapatıldıysa hesabın bugünkü bakiyesini girin; açılış ondan başlar.`,
        { subjectId: source.id, companyId, sources: own.map((money) => money.source) },
      );
    }),
  );
}
