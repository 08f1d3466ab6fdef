import { anaHesapKodu, canonicalCode } from '../../analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, linesUnder, sumOf } from '../../analiz/tablolar/lines/sums.ts';
import { isBalancingLine } from '../../belge/taninma/beyanname/balancing-entry.ts';
import { forEachInSteps, type Steps } from '../../data/steps.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { fromMinor } from '../../money/minor.ts';
import { formatDateTR } from '../../text/dates.ts';

interface Member {
  companyId: string;
  name: string;
  lines: readonly ParsedMizanLine[];
  /** It ended before the group's day and has no balances any more. */
  isEnded?: boolean;
}

interface Elimination {
  fromCompanyId: string;
  toCompanyId: string;
  accountCode: string;
  amountMinor: number;
  balanceDay: string | null;
}

const holds = (lines: readonly ParsedMizanLine[], accounts: RegExp) =>
  lines.some((line) => accounts.test(line.accountCode) && !debitNetOf(line).isZero());

/** Income accounts have balances, or costs were not carried over to them: a closed cost account and its reflection cancel out. */
const resultIsOpen = (lines: readonly ParsedMizanLine[]) =>
  holds(lines, /^6[0-8]/) || !sumOf(linesUnder(lines, ['7']), debitNetOf).isZero();

/** The result already stands in 59. */
export const incomeIsClosed = (lines: readonly ParsedMizanLine[]): boolean =>
  !resultIsOpen(lines) && holds(lines, /^(59|69[02])/);

/** Those whose income accounts are closed while another's are open: the group's statement lacks theirs. */
export const closedAmongOpen = <Company extends Member>(members: readonly Company[]): Company[] =>
  members.some(({ lines }) => resultIsOpen(lines))
    ? members.filter(({ lines }) => incomeIsClosed(lines))
    : [];

/**
 * Printed statements have their result in 59 and a line that closes their income. Beside open books both go: the group's
 * result would stand in two places, and be taken from one.
 */
function withOpenResult(lines: readonly ParsedMizanLine[]): readonly ParsedMizanLine[] {
  const isTwice = (line: ParsedMizanLine) => isBalancingLine(line) || line.accountCode.startsWith('59');
  const twice = lines.filter(isTwice);
  return twice.some(isBalancingLine) && sumOf(twice, debitNetOf).isZero()
    ? lines.filter((line) => !isTwice(line))
    : lines;
}

/** An account's balance is that of its sub-accounts, of which each company has its own. */
function belongsTo(code: string, wanted: string): boolean {
  const [own, account] = [canonicalCode(code), canonicalCode(wanted)];
  return (
    own === account || own.startsWith(`${account}.`) || (isMainAccount(account) && own.startsWith(account))
  );
}
const isMainAccount = (code: string) => code === anaHesapKodu(code);

/** A group company's dividends are income of its parent, but were paid from its own profit of earlier years. */
const isDividend = ({ accountCode }: Elimination) => /^64[01]/.test(canonicalCode(accountCode));

/** On which a company writes what it got of one that was wound up. */
const isShareOfEnded = ({ accountCode }: Elimination) => /^(64[0159]|679)/.test(canonicalCode(accountCode));

const isSameBalance = (one: Elimination, other: Elimination) =>
  canonicalCode(one.accountCode) === canonicalCode(other.accountCode) &&
  [one.fromCompanyId, one.toCompanyId].every((id) => [other.fromCompanyId, other.toCompanyId].includes(id));
const RETAINED = { accountCode: '570', accountName: 'Geçmiş Yıllar Kârları' };
const LOSSES = { accountCode: '580', accountName: 'Geçmiş Yıllar Zararları (-)' };

/**
 * Adds the trial balances account by account, then takes each elimination off its account's balance. Dividends without
 * a counter account go back to the profit from which they were paid, and so does the share in a company that ended: it
 * was its profit, of this year and of earlier ones.
 */
export function* combineLines<Record extends Elimination>(
  members: readonly Member[],
  eliminations: readonly Record[],
  day: string | null,
): Steps<{
  lines: ParsedMizanLine[];
  eliminations: (Record & { applied: boolean; note: string })[];
  warnings: string[];
  /** Whose income from each other was taken off beyond dividends and costs: a share in one that ended. */
  sharedOut: ReadonlySet<string>;
}> {
  const accounts = new Map<string, Omit<ParsedMizanLine, 'rowNo'>>();
  const hasOpenBooks = members.some(({ lines }) => resultIsOpen(lines) && !lines.some(isBalancingLine));
  for (const { lines } of members)
    yield* forEachInSteps(
      hasOpenBooks ? withOpenResult(lines) : lines,
      ({ accountCode, accountName, debitBalance, creditBalance }) => {
        const sum = accounts.get(accountCode);
        accounts.set(accountCode, {
          accountCode,
          accountName: sum?.accountName ?? accountName,
          debitBalance: sum ? sum.debitBalance.plus(debitBalance) : debitBalance,
          creditBalance: sum ? sum.creditBalance.plus(creditBalance) : creditBalance,
        });
      },
    );
  yield;

  const isOfOtherDay = ({ balanceDay }: Elimination) =>
    balanceDay !== null && day !== null && balanceDay !== day;
  const present = new Set(members.map(({ companyId }) => companyId));
  const warnings: string[] = [];
  /** By the two companies: what was taken off credit balances beyond that off debit balances, and the income therein. */
  const pairs = new Map<string, { excess: Decimal; paid: Decimal; dividends: Decimal; shares: Decimal }>();
  const applied = eliminations.map((record) => {
    const { accountCode, fromCompanyId, toCompanyId } = record;
    if (!present.has(fromCompanyId) || !present.has(toCompanyId))
      return {
        ...record,
        applied: false,
        note: 'Taraflardan biri seçimde değil veya analiz çalıştırması yok; uygulanmadı.',
      };
    if (isOfOtherDay(record)) {
      const [own, wanted] = [record.balanceDay, day].map((one) => formatDateTR(one ?? ''));
      const isReplaced = eliminations.some(
        (other) => other.balanceDay === day && isSameBalance(other, record),
      );
      if (!isReplaced)
        warnings.push(
          `${accountCode} hesabındaki eliminasyon ${own} gününün tutarıdır; grubun bilanço günü ${wanted} için ayrı kayıt girin.`,
        );
      return {
        ...record,
        applied: false,
        note: `Tutar ${own} gününündür; grubun bilanço günü ${wanted}. Uygulanmadı.`,
      };
    }
    const isOfEnded = members.some(
      (one) => one.isEnded && [fromCompanyId, toCompanyId].includes(one.companyId),
    );
    if (!/^([67]|5[78]0)/.test(accountCode) && isOfEnded)
      return {
        ...record,
        applied: false,
        note: 'Taraflardan biri bilanço gününden önce sona erdi; bakiyesi grupta olmadığı için uygulanmadı.',
      };
    const own = [...accounts.values()].filter((account) => belongsTo(account.accountCode, accountCode));
    const net = sumOf(own, debitNetOf);
    const amount = fromMinor(record.amountMinor);
    if (!own.length || amount.gt(net.abs())) {
      warnings.push(
        `${accountCode} hesabındaki eliminasyon birleşik bakiyeyle uyumsuz olduğu için uygulanmadı.`,
      );
      return {
        ...record,
        applied: false,
        note: own.length
          ? `${accountCode} hesabının birleşik bakiyesi eliminasyon tutarından küçük veya sıfır; uygulanmadı (uyumsuz kayıt).`
          : `Birleşik mizanda ${accountCode} hesabı yok; uygulanmadı (uyumsuz kayıt).`,
      };
    }
    const side = net.gt(0) ? 'debitBalance' : 'creditBalance';
    const pair = [fromCompanyId, toCompanyId].sort().join();
    const none = { excess: ZERO, paid: ZERO, dividends: ZERO, shares: ZERO };
    const { excess, paid, dividends, shares } = pairs.get(pair) ?? none;
    const isShare = isOfEnded && isShareOfEnded(record);
    pairs.set(pair, {
      excess: net.gt(0) ? excess.minus(amount) : excess.plus(amount),
      paid: isDividend(record) ? paid.plus(amount) : paid,
      dividends: !isShare && isDividend(record) ? dividends.plus(amount) : dividends,
      shares: isShare ? shares.plus(amount) : shares,
    });
    let left = amount;
    for (const account of own.sort((a, b) => b[side].comparedTo(a[side]))) {
      const part = Decimal.min(left, account[side]);
      accounts.set(account.accountCode, { ...account, [side]: account[side].minus(part) });
      left = left.minus(part);
    }
    return { ...record, applied: true, note: 'Uygulandı.' };
  });
  const credit = (account: typeof RETAINED, amount: Decimal) => {
    const own = accounts.get(account.accountCode) ?? { ...account, debitBalance: ZERO, creditBalance: ZERO };
    if (amount.gt(0))
      accounts.set(account.accountCode, { ...own, creditBalance: own.creditBalance.plus(amount) });
  };
  // Where other accounts of the two companies differ as well, the group's books must not balance.
  const without = [...pairs.values()].filter(({ excess }) => !excess.isZero());
  const beyond = [...pairs].filter(([, { excess, paid }]) => excess.gt(paid));
  const sharedOut = new Set(beyond.flatMap(([pair]) => pair.split(',')));
  const shares = sumOf(without, (pair) => pair.shares);
  const restored = sumOf(without, ({ dividends }) => dividends).plus(shares);
  // The ended company's income of the year stands against 580: it has no balances that would hold it.
  const losses = accounts.get(LOSSES.accountCode);
  const covered = Decimal.min(restored, shares, losses ? Decimal.max(debitNetOf(losses), ZERO) : ZERO);
  credit(LOSSES, covered);
  credit(RETAINED, restored.minus(covered));
  const lines = [...accounts.values()]
    .sort((a, b) => (a.accountCode < b.accountCode ? -1 : 1))
    .map((account, index) => ({ ...account, rowNo: index + 1 }));
  return { lines, eliminations: applied, warnings, sharedOut };
}
