import type { BulkItem, BulkItemResult, BulkOutcome } from '#shared/contracts/sirket/archiving.ts';
import type { HandlerContext } from '../../router/context.ts';

export type BulkAction = 'arsiv' | 'geri' | 'sil';

export interface PreparedItems<Row> {
  refused: BulkItemResult[];
  accepted: Row[];
}

interface Rules<Row> {
  rows: readonly Row[];
  labelOf(row: Row): string;
  /** Why the record stays as it is; null when the action may go on, as it does on the accepted ones. */
  refusalOf(row: Row, item: BulkItem, accepted: readonly Row[]): string | null;
  /** Stands for a record that is gone. */
  unknown: { label: string; message: string };
}

/** Parts the records of a bulk action, each named once, into those it may touch and those it leaves. */
export function prepareItems<Row extends { id: string }>(
  items: readonly BulkItem[],
  { rows, labelOf, refusalOf, unknown }: Rules<Row>,
): PreparedItems<Row> {
  const byId = new Map(rows.map((row) => [row.id, row]));
  const prepared: PreparedItems<Row> = { refused: [], accepted: [] };
  const seen = new Set<string>();
  for (const item of items) {
    const { id } = item;
    if (seen.has(id)) continue;
    seen.add(id);
    const row = byId.get(id);
    const message = row ? refusalOf(row, item, prepared.accepted) : unknown.message;
    if (row && message === null) prepared.accepted.push(row);
    else if (message !== null)
      prepared.refused.push({ id, label: row ? labelOf(row) : unknown.label, ok: false, message });
  }
  return prepared;
}

/** Carries the action out on each accepted record; `run` gives the sentence that tells what was done. */
export function carryOut<Row extends { id: string }>(
  ctx: Pick<HandlerContext, 'audit'>,
  { refused, accepted }: PreparedItems<Row>,
  labelOf: (row: Row) => string,
  run: (row: Row) => string,
): BulkOutcome {
  // The trail tells of what was done, not of what was refused.
  if (!accepted.length) ctx.audit({ withoutRow: true });
  const carriedOut = accepted.map((row) => ({
    id: row.id,
    label: labelOf(row),
    ok: true,
    message: run(row),
  }));
  return {
    requested: refused.length + accepted.length,
    done: accepted.length,
    skipped: refused.length,
    results: [...refused, ...carriedOut],
  };
}
