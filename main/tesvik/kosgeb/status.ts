// Archives a KOSGEB file or one of its records, and brings it back.
import type { InputOf } from '#shared/contracts/define.ts';
import type { kosDurumDegistir } from '#shared/contracts/tesvik/kosgeb/records.ts';
import type { KosTarget } from '#shared/tesvik/kosgeb/codes.ts';
import { findById } from '../../db/history/save.ts';
import { kosCredits, kosFiles, kosSupportLines } from '../../db/schema/index.ts';
import { readWithCredits } from '../../db/stores/tesvik/kosgeb/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { changer, type StatusChanger } from '../dosya/status.ts';
import { followFile, followLine } from './records.ts';

/**
 * The Record type makes the compiler ask for an entry here whenever KosTarget gains a value.
 */
const CHANGERS: Readonly<Record<KosTarget, StatusChanger>> = {
  dosya: changer(kosFiles),
  kredi: changer(kosCredits),
  'destek-satiri': changer(kosSupportLines),
};

/**
 * Reads the row before and after the change, because followFile and followLine work from the pair.
 * For a credit neither row is read, and the status change is the whole job.
 */
export function setKosStatus(change: InputOf<typeof kosDurumDegistir>, ctx: HandlerContext) {
  const { target, id } = change;
  const before = target === 'destek-satiri' ? findById(ctx, kosSupportLines, id) : undefined;
  const fileBefore = target === 'dosya' ? findById(ctx, kosFiles, id) : undefined;
  // Must stay between the two reads; moved above them, both sides of the pair would show the new
  // status.
  CHANGERS[target](ctx, change);
  const fileAfter = fileBefore && findById(ctx, kosFiles, id);
  if (fileBefore && fileAfter) followFile(ctx, fileBefore, fileAfter);
  const line = before && findById(ctx, kosSupportLines, id);
  const row = line && findById(ctx, kosFiles, line.fileId);
  if (before && line && row) {
    // The same file, read with its credits after the change, stands on both sides, so the line is
    // the sole difference that followLine is given.
    const file = readWithCredits(ctx.db, row);
    followLine(ctx, { file, line: before }, { file, line });
  }
  return { ok: true } as const;
}
