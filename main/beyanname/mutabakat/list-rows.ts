import { z } from 'zod';
import type { FaturaSatiri } from '#shared/beyanname/mutabakat/invoice-list.ts';
import type { Steps } from '#shared/data/steps.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { reconciliationRowsBytes } from '../../db/stores/beyanname/reconciliation-files.ts';

const text = z.string().nullable();
const rowsSchema = z.array(
  z.object({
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
  }),
);

/** Stands between two rows and nowhere else: within a text the quotation mark would be escaped. */
const BETWEEN_ROWS = '},{"';
/** About as much as is read within one frame. */
const PIECE_LENGTH = 500_000;

/** The stored array as several short ones; a long list would hold the thread while it is parsed at once. */
function* piecesOf(json: Buffer): Generator<string> {
  let start = 1;
  for (
    let cut = json.indexOf(BETWEEN_ROWS, PIECE_LENGTH);
    cut >= 0;
    cut = json.indexOf(BETWEEN_ROWS, start + PIECE_LENGTH)
  ) {
    yield `[${json.toString('utf8', start, cut + 1)}]`;
    start = cut + 2;
  }
  yield `[${json.toString('utf8', start)}`;
}

/** None when any of them can't be read: the others would pass for the whole list. */
export function* readListRows(db: Db, fileId: string): Steps<FaturaSatiri[] | null> {
  const read: Uint8Array[] = [];
  yield;
  for (const bytes of reconciliationRowsBytes(db, fileId)) {
    read.push(bytes);
    yield;
  }
  if (!read.length) return null;
  const rows: FaturaSatiri[] = [];
  const json = Buffer.concat(read);
  for (const piece of piecesOf(json)) {
    yield;
    const { data } = rowsSchema.safeParse(parseJson(piece));
    if (!data) return null;
    for (const row of data) rows.push(row);
  }
  return rows;
}
