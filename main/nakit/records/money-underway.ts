/*
 * Warns where money between a company's own accounts may be missing from the balances or counted
 * in them twice, because the two accounts' balances were taken on different days. moneyUnderway
 * indexes the newest balance of each account, reads the recent statement lines and judges those
 * that their own account's balance already covers. Exchanges that brought money are left to
 * givenForMoney, which looks from the receiving side. Both use the same map of balances and the
 * same cached isOwn, and both return warnings without changing a balance.
 */
import { addDays } from '#shared/dates/iso-date.ts';
import { type Issue, issue } from '#shared/money/issue.ts';
import { src } from '#shared/money/source-ref.ts';
import { isOfMorningOf } from '#shared/nakit/daily/held-money.ts';
import type { UnexplainedMovement } from '#shared/nakit/daily/paid-in-parts.ts';
import { savingsMovedBy } from '#shared/nakit/ekstre/deposit.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS, TRANSFER_FEE } from '#shared/nakit/ekstre/limits.ts';
import { exchangedWith, isExchange } from '#shared/nakit/ekstre/own-transfers.ts';
import { BALANCE_MAX_AGE_DAYS } from '#shared/nakit/thresholds.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { foldText } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { movementsElsewhere, movementsSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import { ownerReader } from '../flow-classes/own-transfers.ts';
import type { NakitData } from './cash-data.ts';

type Balances = ReadonlyMap<string, NakitData['balances'][number]>;
type Exchange = Pick<UnexplainedMovement, 'companyId' | 'currency' | 'txDate' | 'amountMinor'> & {
  bankId: string | null;
};

/** Whether it was taken before the day's money moved. */
const isBefore = (row: NakitData['balances'][number], day: string): boolean =>
  row.balanceDate < day || isOfMorningOf(row, day);

/** Whether the other side of an exchange stands in a statement, too. */
const isShownTwice = (data: NakitData, exchange: Exchange): boolean =>
  data
    .movements()
    .some(
      ({ companyId, bankId, currency, txDate, amountMinor, text }) =>
        companyId === exchange.companyId &&
        bankId === exchange.bankId &&
        currency !== exchange.currency &&
        txDate === exchange.txDate &&
        amountMinor > 0 !== exchange.amountMinor > 0 &&
        isExchange(text),
    );

/** What was given for money that an exchange brought: an older balance holds it still. */
const givenForMoney = (
  data: NakitData,
  latest: Balances,
  isOwn: (companyId: string, text: string) => boolean,
): Issue[] =>
  data.movements().flatMap((exchange) => {
    const { id, companyId, bankId, bankAccountId, accountLabel, currency, txDate, amountMinor, text } =
      exchange;
    // An account without a balance gives '', which sorts before any day, so its money counts as
    // not held and no warning follows.
    const isHeld = (latest.get(bankAccountId)?.balanceDate ?? '') >= txDate;
    if (amountMinor <= 0 || !isHeld || !isExchange(text)) return [];
    const isSale = currency === 'TRY';
    const mayBeIn = exchangedWith(text, currency);
    // Only accounts of the same company at the same bank come into question, in a currency that
    // the text allows, and only a balance from before the exchange can still count what was given.
    const older = [...latest.values()].filter(
      (row) =>
        row.companyId === companyId &&
        row.bankId === bankId &&
        mayBeIn(row.currency) &&
        isBefore(row, txDate),
    );
    // A customer's currency comes with such words, too.
    if (!older.length || !(isSale || isOwn(companyId, text)) || isShownTwice(data, exchange)) return [];
    const given = currencyNames(older);
    const money = formatMoneyMinor(amountMinor, currency);
    const told = isSale
      ? `döviz satışından gelen ${money} bakiyede; satılan döviz`
      : `alınan ${money} bakiyede; karşılığında verilen para`;
    return issue(
      'para_yolda',
      'uyari',
      `${accountLabel}: ${formatDateTR(txDate)} günü ${told}, ${given} hesabının daha eski bakiyesinde de sayılıyor olabilir. O hesabın güncel bakiyesini girin.`,
      {
        subjectId: id,
        companyId,
        sources: [src('kayit', bankAccountId, `Hesap · ${accountLabel}`, { table: 'bank_accounts' })],
      },
    );
  });

const textOf = ({ description, counterparty }: { description: string; counterparty: string | null }) =>
  `${description} ${counterparty ?? ''}`;

const currencyNames = (rows: readonly { currency: string }[]): string =>
  [...new Set(rows.map(({ currency }) => (currency === 'TRY' ? 'TL' : currency)))].join(', ');

/** Money that a company sent to another of its accounts, or exchanged, and that no balance holds: one is newer, the other older. */
export function moneyUnderway(db: Db, data: NakitData): Issue[] {
  // The rows run from old to new, so a later balance replaces an earlier one of the same account.
  // Rows without an account id are left out, as no statement line could be matched with them.
  const latest = new Map(
    data.balances
      .toSorted((a, b) => (a.balanceDate < b.balanceDate ? -1 : 1))
      .flatMap((row) => (row.bankAccountId ? [[row.bankAccountId, row] as const] : [])),
  );
  const moved = movementsSince(db, data.companyIds, addDays(data.asOf, -BALANCE_MAX_AGE_DAYS.value));
  // Holds one reader for each company, shared by all lines and by givenForMoney, so ownerReader
  // isn't called again for each text.
  const readers = new Map<string, (text: string) => boolean>();
  const isOwn = (companyId: string, text: string) => {
    const reader = readers.get(companyId) ?? ownerReader(db, companyId, { alsoExchanges: true });
    readers.set(companyId, reader);
    return reader(text);
  };
  /** Savings that came back and went out again on their day stand where they stood. */
  const isRenewed = ({ bankAccountId, txDate, amountMinor }: (typeof moved)[number], savings: string) =>
    moved.some(
      (other) =>
        other.bankAccountId === bankAccountId &&
        other.txDate === txDate &&
        other.amountMinor > 0 !== amountMinor > 0 &&
        savingsMovedBy(textOf(other)) === savings,
    );
  /** What an account's balance changed by since the last one that was taken before the day's money moved. */
  const changeSince = (day: string, row: NakitData['balances'][number]): bigint | null => {
    const [before] = data.balances
      .filter((one) => one.bankAccountId === row.bankAccountId && isBefore(one, day))
      .sort((a, b) => (a.balanceDate < b.balanceDate ? 1 : -1));
    // null means that there is nothing to compare with, unlike 0n, which means that the balance
    // stayed the same; the weekend rule below needs that difference. A balance that went from
    // 1,000 to 1,500 gives 500.
    return before ? row.totalMinor - before.totalMinor : null;
  };
  const underway = moved.flatMap((line) => {
    const { id, companyId, bankAccountId, currency, txDate, amountMinor, accountLabel } = line;
    const account = latest.get(bankAccountId);
    const text = textOf(line);
    // A balance from before the movement doesn't show it yet, so this line gives no reason to
    // warn.
    if (!account || account.balanceDate < txDate) return [];
    const savings = savingsMovedBy(text);
    // Savings are recognised by their text alone and needn't name the owner; any other line has to
    // read as the company's own.
    if (savings ? isRenewed(line, savings) : !isOwn(companyId, text)) return [];
    // A customer's money may name its receiver alone.
    if (amountMinor > 0 && /\b(alici|swift)\b/.test(foldText(text))) return [];
    const about = {
      subjectId: id,
      companyId,
      sources: [src('kayit', bankAccountId, `Hesap · ${accountLabel}`, { table: 'bank_accounts' })],
    };
    if (isExchange(text)) {
      if (amountMinor > 0) return [];
      const mayBeIn = exchangedWith(text, currency);
      const takers = [...latest.values()].filter(
        (row) => row.companyId === companyId && mayBeIn(row.currency),
      );
      // every is true for an empty list, so the length check keeps a company without an account in
      // a fitting currency from being warned. One account with a newer balance is enough to stay
      // silent.
      const lacks = takers.length > 0 && takers.every((row) => isBefore(row, txDate));
      if (!lacks || isShownTwice(data, { ...line, bankId: account.bankId })) return [];
      const names = currencyNames(takers);
      return issue(
        'para_yolda',
        'uyari',
        `${accountLabel}: ${formatDateTR(txDate)} günü ${formatMoneyMinor(-amountMinor, currency)} karşılığı alınan ${names}, ${names} hesaplarının son bakiyesinde yok; açılış o kadar eksiktir. Hesabın güncel bakiyesini girin.`,
        about,
      );
    }
    const isOut = amountMinor < 0;
    // Money arrives on or after the day on which it was sent, so the search runs forward for what
    // went out and backward for what came in. If the tolerance were 3 days, a line of the 10th
    // would look at the 10th to the 13th, or at the 7th to the 10th.
    const days = [txDate, addDays(txDate, STATEMENT_MATCH_TOLERANCE_DAYS.value * (isOut ? 1 : -1))].sort();
    const [from = txDate, to = txDate] = days;
    // The sending bank may take its fee with the transfer.
    const withFee = (one: typeof line) =>
      one.companyId === companyId &&
      one.currency === currency &&
      one.bankAccountId !== bankAccountId &&
      one.txDate >= from &&
      one.txDate <= to &&
      Math.abs(one.amountMinor / -amountMinor - 1) <= TRANSFER_FEE.value &&
      isOwn(companyId, textOf(one));
    // An exact opposite amount is looked for first; withFee runs only when there is none. For
    // -100,000 sent and 99,900 received the ratio is 0.999, so 0.001 is held against the fee
    // limit. A line in the same direction gives a negative ratio, which is more than 1 away.
    const [other = moved.find(withFee)] = movementsElsewhere(db, line, {
      from,
      to,
      amounts: [-amountMinor],
    });
    /** Whether its balance lacks what was sent there, or holds what came from there. */
    const isOutdated = (row: NakitData['balances'][number]) => {
      const { balanceDate, source, totalMinor } = row;
      // A statement would show what came on its last day.
      if (isOut) return isBefore(row, txDate) || (balanceDate === txDate && source === 'ekstre');
      // Nothing is left of a deposit on the day on which it comes back with its interest.
      if (savings === 'vadeli') return balanceDate <= txDate && totalMinor > 0;
      if (savings) return balanceDate < txDate && totalMinor > 0;
      // An older balance that is smaller than the amount can't still contain it: 50,000 that came
      // in can't stand in a balance of 20,000.
      return isBefore(row, txDate) && totalMinor >= BigInt(amountMinor);
    };
    // For savings only accounts of that type at the same bank come into question; a plain transfer
    // may concern any other account of the company in that currency.
    const others = [...latest.values()].filter(
      (row) =>
        row.companyId === companyId &&
        row.currency === currency &&
        row.bankAccountId !== bankAccountId &&
        (!savings || (row.accountType === savings && row.bankId === account.bankId)),
    );
    // Where no matching line was found, a rise of at least this much since an earlier balance is
    // taken as a sign that the money arrived, and no warning is given.
    const leastMinor = -amountMinor * (1 - TRANSFER_FEE.value);
    // Keeps the order of others, because changes[at] below is read by the same position. For money
    // that came in the list is empty, so neither the rise nor the weekend rule applies.
    const changes = isOut ? others.map((row) => changeSince(txDate, row)) : [];
    // What is sent on a Friday evening leaves the balances of the weekend as they were.
    const isOlder = other
      ? [...latest.values()].some(
          (row) => row.bankAccountId === other.bankAccountId && isBefore(row, other.txDate),
        )
      : !changes.some((change) => change !== null && change >= leastMinor) &&
        (others.some(isOutdated) ||
          (others.length > 0 &&
            others.every(({ balanceDate }, at) => balanceDate <= to && changes[at] === 0n)));
    const money = formatMoneyMinor(Math.abs(amountMinor), currency);
    const told = isOut
      ? `kendi hesabınıza gönderilen ${money} alan hesabın son bakiyesinde olmayabilir; öyleyse açılış o kadar eksiktir`
      : `kendi hesabınızdan gelen ${money}, gönderen hesabın daha eski bakiyesinde de sayılıyor olabilir; öyleyse açılış fazladır`;
    return isOlder
      ? issue(
          'para_yolda',
          'uyari',
          `${accountLabel}: ${formatDateTR(txDate)} günü ${told}. O hesabın güncel bakiyesini girin.`,
          about,
        )
      : [];
  });
  return [...underway, ...givenForMoney(data, latest, isOwn)];
}
