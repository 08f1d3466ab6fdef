import { addDays } from '#shared/dates/iso-date.ts';
import { type Issue, issue } from '#shared/money/issue.ts';
import { src } from '#shared/money/source-ref.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { boughtCurrency, isExchange } from '#shared/nakit/ekstre/own-transfers.ts';
import { BALANCE_MAX_AGE_DAYS } from '#shared/nakit/thresholds.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { movementsElsewhere, paidOutSince } from '../../db/stores/nakit/bank-statement-lines.ts';
import { ownerReader } from '../flow-classes/own-transfers.ts';
import type { NakitData } from './cash-data.ts';

/** Currency that was sold for lira: an older balance holds it still, beside the lira. */
const soldCurrency = (data: NakitData, latest: ReadonlyMap<string, NakitData['balances'][number]>): Issue[] =>
  data.liraMovements().flatMap(({ id, companyId, bankId, bankAccountId, accountLabel, ...movement }) => {
    const { txDate, amountMinor, text } = movement;
    const isHeld = (latest.get(bankAccountId)?.balanceDate ?? '') >= txDate;
    if (amountMinor <= 0 || !isHeld || !isExchange(text)) return [];
    const givers = [...latest.values()].filter(
      (row) => row.companyId === companyId && row.bankId === bankId && row.currency !== 'TRY',
    );
    const named = givers.filter(({ currency }) => text.toUpperCase().includes(currency));
    const older = (named.length ? named : givers).filter((row) => row.balanceDate < txDate);
    const currencies = [...new Set(older.map(({ currency }) => currency))].join(', ');
    return currencies
      ? issue(
          'para_yolda',
          'uyari',
          `${accountLabel}: ${formatDateTR(txDate)} günü döviz satışından gelen ${formatMoneyMinor(amountMinor, 'TRY')} bakiyede; satılan döviz, ${currencies} hesabının daha eski bakiyesinde de sayılıyor olabilir. O hesabın güncel bakiyesini girin.`,
          {
            subjectId: id,
            companyId,
            sources: [src('kayit', bankAccountId, `Hesap · ${accountLabel}`, { table: 'bank_accounts' })],
          },
        )
      : [];
  });

/** Money that a company sent to another of its accounts, or exchanged, and that no balance holds: one is newer, the other older. */
export function moneyUnderway(db: Db, data: NakitData): Issue[] {
  const latest = new Map(
    data.balances
      .toSorted((a, b) => (a.balanceDate < b.balanceDate ? -1 : 1))
      .flatMap((row) => (row.bankAccountId ? [[row.bankAccountId, row] as const] : [])),
  );
  const sent = paidOutSince(db, data.companyIds, addDays(data.asOf, -BALANCE_MAX_AGE_DAYS.value));
  const underway = [...Map.groupBy(sent, ({ companyId }) => companyId)].flatMap(([companyId, lines]) => {
    const isOwn = ownerReader(db, companyId, { alsoExchanges: true });
    return lines.flatMap((line) => {
      const { id, bankAccountId, currency, txDate, amountMinor, accountLabel } = line;
      const isLeft = (latest.get(bankAccountId)?.balanceDate ?? '') >= txDate;
      const text = `${line.description} ${line.counterparty ?? ''}`;
      if (!isLeft || !isOwn(text)) return [];
      const about = {
        subjectId: id,
        companyId,
        sources: [src('kayit', bankAccountId, `Hesap · ${accountLabel}`, { table: 'bank_accounts' })],
      };
      const bought = boughtCurrency(text, currency);
      if (bought) {
        const takers = [...latest.values()].filter(
          (row) => row.companyId === companyId && row.currency === bought,
        );
        const name = bought === 'TRY' ? 'TL' : bought;
        return takers.length && takers.every((row) => row.balanceDate < txDate)
          ? issue(
              'para_yolda',
              'uyari',
              `${accountLabel}: ${formatDateTR(txDate)} günü ${formatMoneyMinor(-amountMinor, currency)} karşılığı alınan ${name}, ${name} hesaplarının son bakiyesinde yok; açılış o kadar eksiktir. Hesabın güncel bakiyesini girin.`,
              about,
            )
          : [];
      }
      const [arrived] = movementsElsewhere(db, line, {
        from: txDate,
        to: addDays(txDate, STATEMENT_MATCH_TOLERANCE_DAYS.value),
        amounts: [-amountMinor],
      });
      const lacks = [...latest.values()].some((row) =>
        arrived
          ? row.bankAccountId === arrived.bankAccountId && row.balanceDate < arrived.txDate
          : row.companyId === companyId &&
            row.currency === currency &&
            row.bankAccountId !== bankAccountId &&
            // A statement would show what came on its last day.
            (row.balanceDate < txDate || (row.balanceDate === txDate && row.source === 'ekstre')),
      );
      return lacks
        ? issue(
            'para_yolda',
            'uyari',
            `${accountLabel}: ${formatDateTR(txDate)} günü kendi hesabınıza gönderilen ${formatMoneyMinor(-amountMinor, currency)} alan hesabın son bakiyesinde olmayabilir; öyleyse açılış o kadar eksiktir. O hesabın güncel bakiyesini girin.`,
            about,
          )
        : [];
    });
  });
  return [...underway, ...soldCurrency(data, latest)];
}
