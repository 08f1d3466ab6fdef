import { anaHesapKodu } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatInteger, formatTRY } from '../../text/display.ts';
import { partyKey } from '../../text/party-key.ts';

interface Member {
  companyId: string;
  /** With its code, as the group's tables name it. */
  label: string;
  name: string;
  lines: readonly ParsedMizanLine[];
}

interface Elimination {
  fromCompanyId: string;
  toCompanyId: string;
  accountCode: string;
  amountMinor: number;
  applied: boolean;
}

/** What a company is owed by another one or owes it, and its share in it. */
const BETWEEN = /^(1[23]|159|2[234]|259|3[234]|4[234])/;
const INCOME = /^6[04]/;
const MOST_NAMED = 4;

const SALES_LEFT =
  'Şirketlerin birbirine alacağı düşüldü, satışı düşülmedi: bu dönemde birbirlerine sattıkları varsa grubun satışında ve maliyetinde duruyor. Satanın gelirini ve alanın giderini aynı tutarda eliminasyonla azaltın; faiz ve kâr payı için de girin.';

/** With a turnover on one side, nothing was paid: it is an old debt. Books of mere balances have no other accounts. */
const sidesMoved = ({ debitTotal, creditTotal }: ParsedMizanLine) =>
  [debitTotal, creditTotal].filter((total) => total && !total.isZero()).length;

/** Less than this part of a balance is what was rounded. */
const ROUNDED = new Decimal('0.01');

/**
 * Names accounts that bear another member's whole name, and of which nothing was eliminated: the group would owe itself.
 * Of one that was eliminated, what both companies' books show beyond it: they were corrected since.
 * Once its trade debts are taken out, it says whether the sales from which they come still count.
 */
export function leftBetween(members: readonly Member[], eliminations: readonly Elimination[]): string | null {
  const memberCalled = Map.groupBy(members, ({ name }) => partyKey(name));
  memberCalled.delete('');
  const eliminatedOn = (account: string, parties: readonly string[]) =>
    eliminations
      .filter(
        ({ applied, accountCode, fromCompanyId, toCompanyId }) =>
          applied &&
          anaHesapKodu(accountCode) === account &&
          parties.includes(fromCompanyId) &&
          parties.includes(toCompanyId),
      )
      .reduce((sum, { amountMinor }) => sum.plus(fromMinor(amountMinor)), ZERO);
  const between = members.flatMap(({ companyId, label, lines }) => {
    const hasTurnovers = lines.some((line) => sidesMoved(line) === 2);
    const accounts = Map.groupBy(
      lines.filter(({ accountCode }) => BETWEEN.test(accountCode)),
      ({ accountCode, accountName }) => `${anaHesapKodu(accountCode)} ${partyKey(accountName)}`,
    );
    return [...accounts.values()].flatMap((own) => {
      const [{ accountCode, accountName } = { accountCode: '', accountName: '' }] = own;
      const [other, namesake] = memberCalled.get(partyKey(accountName)) ?? [];
      const net = sumOf(own, debitNetOf);
      if (!other || namesake || other.companyId === companyId || net.isZero()) return [];
      const eliminated = eliminatedOn(anaHesapKodu(accountCode), [companyId, other.companyId]);
      const name = `${label}, ${accountCode} ${accountName}`;
      const rest = net.abs().minus(eliminated);
      const moved = hasTurnovers && /^[13]2/.test(accountCode) ? Math.max(...own.map(sidesMoved)) : 0;
      return [{ companyId, otherId: other.companyId, name, net, eliminated, rest, moved }];
    });
  });
  const left = between.flatMap(({ companyId, otherId, name, net, eliminated, rest }) => {
    // A bill on its way stands in the books of one alone.
    const counter = between.filter(
      (one) => one.companyId === otherId && one.otherId === companyId && one.net.gt(0) !== net.gt(0),
    );
    const amount = eliminated.isZero()
      ? rest
      : Decimal.min(rest, Decimal.max(ZERO, ...counter.map((one) => one.rest)));
    return amount.gt(net.abs().times(ROUNDED)) ? [{ amount, text: `${name} ${formatTRY(amount)}` }] : [];
  });
  if (!left.length) {
    const isApplied = (accounts: RegExp) =>
      eliminations.some(({ applied, accountCode }) => applied && accounts.test(accountCode));
    const hasIncome = members.some(({ lines }) =>
      lines.some((line) => INCOME.test(line.accountCode) && !debitNetOf(line).isZero()),
    );
    const isOld = Math.max(0, ...between.map(({ moved }) => moved)) === 1;
    return hasIncome && !isOld && isApplied(/^12[01]/) && isApplied(/^32[01]/) && !isApplied(/^[67]/)
      ? SALES_LEFT
      : null;
  }
  const named = left
    .sort((a, b) => b.amount.comparedTo(a.amount))
    .slice(0, MOST_NAMED)
    .map(({ text }) => text);
  const more = left.length - named.length;
  return `Grup içi bakiyelerin düşülmeyen tutarları birleşik bilançoda duruyor: ${named.join('; ')}${more ? ` ve ${formatInteger(more)} hesap daha` : ''}. Karşı hesaplarıyla birlikte eliminasyon girin; şirketlerin birbirine satışı ve faizi için de girin.`;
}
