// A company's marks are one setting; each mark has a version of its own.
import { z } from 'zod';
import { covers } from '#engine/uyum/thin-cap.ts';
import { type KnownParty, OTHER_CURRENT_ACCOUNTS } from '#shared/analiz/accounts/current-accounts.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { storedMarkSchema } from '#shared/contracts/uyum/related-parties.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { holdsOn, type Span } from '#shared/dates/span.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { sisterFinder } from '#shared/nakit/promises/sister-money.ts';
import { partyKey } from '#shared/text/party-key.ts';
import type { HandlerContext } from '../../../router/context.ts';
import type { Db } from '../../connection.ts';
import { getSettingRow } from '../settings.ts';
import { type CompanyRow, listCompanies } from '../sirket/companies.ts';
import type { FiscalPeriodRow } from '../sirket/periods.ts';

export type Mark = z.output<typeof storedMarkSchema>;

export const RELATED_PARTIES_KEY = (companyId: string): string => `uyum.iliskiliTaraflar.${companyId}`;

const listSchema = z.object({ items: z.array(storedMarkSchema) });

export function readList(
  db: Db,
  companyId: string,
  logger?: HandlerContext['logger'],
): { items: Mark[]; version?: number } {
  const key = RELATED_PARTIES_KEY(companyId);
  const row = getSettingRow(db, key);
  if (!row) return { items: [] };
  const { version } = row;
  try {
    return { ...listSchema.parse(JSON.parse(row.valueJson)), version };
  } catch (error) {
    const warning =
      error instanceof SyntaxError
        ? 'İlişkili taraf listesi okunamadı (bozuk JSON).'
        : 'İlişkili taraf listesinin biçimi beklenen gibi değil.';
    logger?.warn(warning, { key, version, error });
    throw new ZvError(
      'DOGRULAMA',
      'Şirketin ilişkili taraf listesi okunamadı. Sağlam bir yedekten geri yükleyin.',
      { key },
    );
  }
}

/** The days on which the mark's account is the party's. */
export const markSpan = ({ validFrom, closedFrom }: Mark): Span => ({
  from: validFrom,
  to: closedFrom && addDays(closedFrom, -1),
});

export type Place = Pick<FiscalPeriodRow, 'companyId' | 'startDate'>;

export const marksOf = (db: Db, { companyId, startDate }: Place): Mark[] =>
  readList(db, companyId).items.filter((mark) => holdsOn(markSpan(mark), startDate));

/**
 * Tells whose an account of other receivables or debts is, though only its name says so. Whoever marked it as a related party's,
 * or took the mark back, has decided it.
 */
export function knownPartyFinder(db: Db, place: Place) {
  const decided = marksOf(db, place);
  // An archived sister lent and owed, too.
  const sisterCalled = sisterFinder(listCompanies(db, { includeArchived: true }));
  return (accountCode: string, accountName: string | null): KnownParty | undefined => {
    const marks = decided.filter((mark) => covers(mark, accountCode));
    const active = marks.filter(({ status }) => status === 'aktif');
    const isKnown = marks.length ? active.length : sisterCalled(place.companyId, accountName);
    return isKnown ? { isPartners: active.some(({ relation }) => relation === 'ortak') } : undefined;
  };
}

/** The companies of its group, itself among them; none of one that stands alone. */
export function groupOf(db: Db, companyId: string): CompanyRow[] {
  const group = listCompanies(db, { includeArchived: true }).filter(
    ({ groupRole }) => groupRole !== 'bagimsiz',
  );
  return group.some(({ id }) => id === companyId) ? group : [];
}

/**
 * The accounts of other receivables and debts that bear the whole name of another company of the group, or that a user marked
 * as a related party's. What is told to one user alone rests on the companies that he may see (`seen`); what all users of a
 * company share, as its analyses and findings, on all.
 */
export function sisterAccounts(
  db: Db,
  period: Place,
  lines: readonly Pick<ParsedMizanLine, 'accountCode' | 'accountName'>[],
  seen?: readonly string[],
): string[] {
  const accounts = linesUnder(lines, OTHER_CURRENT_ACCOUNTS);
  if (!accounts.length) return [];
  const sisters = groupOf(db, period.companyId).filter(
    ({ id }) => id !== period.companyId && (!seen || seen.includes(id)),
  );
  const names = new Set(sisters.map(({ name }) => partyKey(name)));
  const decided = marksOf(db, period);
  return accounts.flatMap(({ accountCode, accountName }) => {
    const marks = decided.filter((mark) => covers(mark, accountCode));
    const isSister = marks.length
      ? marks.some(({ status, relation }) => status === 'aktif' && relation !== 'ortak')
      : names.has(partyKey(accountName));
    return isSister ? [accountCode] : [];
  });
}
