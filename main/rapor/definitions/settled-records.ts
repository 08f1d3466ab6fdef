// Files that print a saved result: the list of saved reports says when that result no longer fits what it rested on.
import { getTableName } from 'drizzle-orm';
import { storedJson } from '#shared/wire/parse-json.ts';
import { findById, type VersionedTable } from '../../db/history/save.ts';
import type { HandlerContext } from '../../router/context.ts';

type Asker = Pick<HandlerContext, 'db' | 'nowDate'>;

type Judgement = string | null | Promise<string | null>;

const judges = new Map<string, (ctx: Asker, id: string, since: string) => Judgement>();

/** Why what a report noted as "name:id" has changed since it was saved. */
export const judgeNoted = (name: string, judge: (ctx: Asker, id: string, since: string) => Judgement): void =>
  void judges.set(name, judge);

/** Why a saved result of the table no longer fits, as its own screen says it. */
export function judgeSettled<Table extends VersionedTable>(
  table: Table,
  judge: (ctx: Asker, row: Table['$inferSelect']) => Judgement,
): void {
  judgeNoted(getTableName(table), (ctx, id) => {
    const row = findById(ctx, table, id);
    return row ? judge(ctx, row) : null;
  });
}

/** The books themselves are noted by their id alone. */
export const BOOKS_READ = '';

/** What a report notes beside its books when it prints a saved result. */
export const settledBook = (table: VersionedTable, id: string): string => `${getTableName(table)}:${id}`;

export async function outdatedResultIn(
  ctx: Asker,
  { booksJson, runId, createdAt }: { booksJson: string; runId: string | null; createdAt: string },
): Promise<string | null> {
  for (const book of [...(storedJson<string[]>(booksJson) ?? []), runId ?? '']) {
    const [name = '', id] = book.includes(':') ? book.split(':') : [BOOKS_READ, book];
    const outdated = id ? await judges.get(name)?.(ctx, id, createdAt) : null;
    if (outdated) return outdated;
  }
  return null;
}
