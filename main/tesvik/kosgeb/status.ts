// Archives a KOSGEB file or one of its records, and brings it back.
import type { InputOf } from '#shared/contracts/define.ts';
import type { kosDurumDegistir } from '#shared/contracts/tesvik/kosgeb/records.ts';
import type { KosTarget } from '#shared/tesvik/kosgeb/codes.ts';
import { kosCredits, kosFiles, kosSupportLines } from '../../db/schema/index.ts';
import { getKosFile, getKosSupportLine } from '../../db/stores/tesvik/kosgeb/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { changer, type StatusChanger } from '../dosya/status.ts';
import { followLine } from './records.ts';

const CHANGERS: Readonly<Record<KosTarget, StatusChanger>> = {
  dosya: changer(kosFiles),
  kredi: changer(kosCredits),
  'destek-satiri': changer(kosSupportLines),
};

export function setKosStatus(change: InputOf<typeof kosDurumDegistir>, ctx: HandlerContext) {
  const { target, id } = change;
  const before = target === 'destek-satiri' ? getKosSupportLine(ctx.db, id) : undefined;
  CHANGERS[target](ctx, change);
  const line = before && getKosSupportLine(ctx.db, id);
  const file = line && getKosFile(ctx.db, line.fileId);
  if (before && line && file) followLine(ctx, { file, line: before }, { file, line });
  return { ok: true } as const;
}
