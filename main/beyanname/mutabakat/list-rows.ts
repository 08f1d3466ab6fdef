import { z } from 'zod';
import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { ReconciliationFileRow } from '../../db/stores/beyanname/reconciliation-files.ts';

const text = z.string().nullable();
const rowSchema = z.object({
  rowNo: z.number(),
  belgeNo: text,
  ettn: text,
  tarih: z.string(),
  karsiVkn: text,
  karsiUnvan: text,
  matrahMinor: z.number().nullable(),
  kdvMinor: z.number().nullable(),
  toplamMinor: z.number(),
  iade: z.boolean(),
});

/** None when any of them can't be read: the others would pass for the whole list. */
export function* readListRows({ rowsJson }: ReconciliationFileRow): Steps<FaturaSatiri[] | null> {
  const stored = parseJson(rowsJson);
  if (!Array.isArray(stored)) return null;
  yield;
  const rows: FaturaSatiri[] = [];
  yield* forEachInSteps(stored, (row) => {
    const { data } = rowSchema.safeParse(row);
    if (data) rows.push(data);
  });
  return rows.length === stored.length ? rows : null;
}
