import { anaHesapKodu } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, sumOf } from '../../analiz/tablolar/lines/sums.ts';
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
  applied: boolean;
}

/** What a company is owed by another one or owes it, and its share in it. */
const BETWEEN = /^(1[23]|159|2[234]|259|3[234]|4[234])/;
const INCOME = /^6[04]/;
const MOST_NAMED = 4;

const SALES_LEFT =
  'Şirketlerin birbirine alacağı düşüldü, satışı düşülmedi: bu dönemde birbirlerine sattıkları varsa grubun satışında ve maliyetinde duruyor. Satanın gelirini ve alanın giderini aynı tutarda eliminasyonla azaltın; faiz ve kâr payı için de girin.';

/**
 * Names accounts that bear another member's whole name, and of which nothing was eliminated: the group would owe itself.
 * Once its trade debts are taken out, it says whether the sales from which they come still count.
 */
export function leftBetween(members: readonly Member[], eliminations: readonly Elimination[]): string | null {
  const memberCalled = Map.groupBy(members, ({ name }) => partyKey(name));
  memberCalled.delete('');
  const isEliminated = (account: string, parties: readonly string[]) =>
    eliminations.some(
      ({ applied, accountCode, fromCompanyId, toCompanyId }) =>
        applied &&
        anaHesapKodu(accountCode) === account &&
        parties.includes(fromCompanyId) &&
        parties.includes(toCompanyId),
    );
  const left = members.flatMap(({ companyId, label, lines }) => {
    const accounts = Map.groupBy(
      lines.filter(({ accountCode }) => BETWEEN.test(accountCode)),
      ({ accountCode, accountName }) => `${anaHesapKodu(accountCode)} ${partyKey(accountName)}`,
    );
    return [...accounts.values()].flatMap((own) => {
      const [{ accountCode, accountName } = { accountCode: '', accountName: '' }] = own;
      const [other, namesake] = memberCalled.get(partyKey(accountName)) ?? [];
      const amount = sumOf(own, debitNetOf).abs();
      if (!other || namesake || other.companyId === companyId || amount.isZero()) return [];
      return isEliminated(anaHesapKodu(accountCode), [companyId, other.companyId])
        ? []
        : [{ amount, text: `${label}, ${accountCode} ${accountName} ${formatTRY(amount)}` }];
    });
  });
  if (!left.length) {
    const isApplied = (accounts: RegExp) =>
      eliminations.some(({ applied, accountCode }) => applied && accounts.test(accountCode));
    const hasIncome = members.some(({ lines }) =>
      lines.some((line) => INCOME.test(line.accountCode) && !debitNetOf(line).isZero()),
    );
    return hasIncome && isApplied(/^12[01]/) && isApplied(/^32[01]/) && !isApplied(/^[67]/)
      ? SALES_LEFT
      : null;
  }
  const named = left
    .sort((a, b) => b.amount.comparedTo(a.amount))
    .slice(0, MOST_NAMED)
    .map(({ text }) => text);
  const more = left.length - named.length;
  return `Grup içi bakiyeler düşülmedi, birleşik bilançoda duruyor: ${named.join('; ')}${more ? ` ve ${formatInteger(more)} hesap daha` : ''}. Karşı hesaplarıyla birlikte eliminasyon girin; şirketlerin birbirine satışı ve faizi için de girin.`;
}
