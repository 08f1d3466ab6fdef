import { addDays } from '#shared/dates/iso-date.ts';
import { STATEMENT_MATCH_TOLERANCE_DAYS } from '#shared/nakit/ekstre/limits.ts';
import { dayGaps } from '#shared/nakit/ekstre/matching/day-gaps.ts';
import {
  isBetweenAccounts,
  isExchange,
  namesAnother,
  namesOnly,
} from '#shared/nakit/ekstre/own-transfers.ts';
import type { Db } from '../../db/connection.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { listCustomers } from '../../db/stores/musteri/customers.ts';
import { movementsElsewhere, type StatementLineRow } from '../../db/stores/nakit/bank-statement-lines.ts';
import type { BankStatementRow } from '../../db/stores/nakit/bank-statements.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';

/** What is sent on a Friday evening arrives on Monday. */
const WINDOW = STATEMENT_MATCH_TOLERANCE_DAYS.value;

const textOf = ({ description, counterparty }: Pick<StatementLineRow, 'description' | 'counterparty'>) =>
  `${description} ${counterparty ?? ''}`;

const namesKnown = (db: Db, companyId: string) =>
  [
    getCompany(db, companyId)?.name ?? '',
    listBanks(db, { includeArchived: true }).map(({ name }) => name),
  ] as const;

/** Tells whether a movement's text names the company itself and nobody else. */
export const ownerReader = (db: Db, companyId: string, options?: Parameters<typeof namesOnly>[2]) =>
  namesOnly(...namesKnown(db, companyId), options);

/** Tells whether a movement's text says that money only changed the company's account or its currency. */
export function ownMoneyReader(db: Db, companyId: string) {
  const isOwn = ownerReader(db, companyId, { alsoExchanges: true });
  return (line: Parameters<typeof textOf>[0]): boolean => {
    const text = textOf(line);
    return (isExchange(text) || isBetweenAccounts(text)) && isOwn(text);
  };
}

/** Tells whom a movement names beside the company and banks: anybody, and which of the customers. */
export function othersReader(db: Db, companyId: string) {
  const parties = listCustomers(db, { companyIds: [companyId], includeClosed: true }).map(
    ({ title }) => title,
  );
  return { parties, namesAnother: namesAnother(...namesKnown(db, companyId), parties) };
}

/** Those of a statement's lines, in the order of their days, that came from another of the company's accounts or went to one. */
export function ownTransfers(
  db: Db,
  statement: BankStatementRow,
  lines: readonly StatementLineRow[],
): ReadonlySet<StatementLineRow> {
  const [first, last] = [lines.at(0), lines.at(-1)];
  if (!first || !last) return new Set();
  const elsewhere = Map.groupBy(
    movementsElsewhere(db, statement, {
      from: addDays(first.txDate, -WINDOW),
      to: addDays(last.txDate, WINDOW),
      amounts: [...new Set(lines.map(({ amountMinor }) => -amountMinor))].filter(Boolean),
    }),
    ({ amountMinor }) => -amountMinor,
  );
  if (!elsewhere.size) return new Set();
  const gap = dayGaps();
  const isOwn = ownerReader(db, statement.companyId);
  return new Set(
    lines.filter((line) => {
      const others = (elsewhere.get(line.amountMinor) ?? []).filter(
        ({ txDate }) => gap(txDate, line.txDate) <= WINDOW,
      );
      return others.length > 0 && [line, ...others].some((one) => isOwn(textOf(one)));
    }),
  );
}
