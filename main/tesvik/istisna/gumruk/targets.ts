// What a change of status asks of each kind of customs record.
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  istisnaGumrukDeclarations,
  istisnaGumrukDeclLines,
  istisnaGumrukEvents,
  istisnaGumrukFiles,
  istisnaGumrukItems,
} from '../../../db/schema/index.ts';
import {
  findActiveIstisnaGumrukFileByCode,
  type GumrukFileRow,
  type GumrukItemRow,
  listIstisnaGumrukDeclLines,
} from '../../../db/stores/tesvik/istisna/gumruk.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { target } from '../targets.ts';
import { restoreDeclaration, restoreLine } from './declarations.ts';
import { restoreEvent } from './events.ts';
import { requireOpenFile } from './guards.ts';

/**
 * Any active file of the company with this code blocks the restore. Ids aren't compared, so the
 * check counts on the file itself not being active yet when it runs; otherwise it would find
 * itself.
 */
function assertCodeFree({ db }: HandlerContext, { companyId, code }: GumrukFileRow): void {
  if (findActiveIstisnaGumrukFileByCode(db, companyId, code))
    throw new ZvError('DOGRULAMA', 'Aynı kodlu etkin bir gümrük dosyası var; yeniden etkinleştirilemez.');
}

/**
 * The state of the file is checked before its lines are read. Only active lines hold an item back:
 * with one archived line and no active one it passes.
 */
function assertUndeclared(ctx: HandlerContext, item: GumrukItemRow): void {
  requireOpenFile(ctx, item);
  const lines = listIstisnaGumrukDeclLines(ctx.db, { fileId: item.fileId, statuses: ['aktif'] });
  if (lines.some(({ itemId }) => itemId === item.id))
    throw new ZvError(
      'DOGRULAMA',
      'Etkin beyanname kalemi olan eşya / makine kalemi arşive alınamaz. Önce ilgili beyanname kalemlerini arşive alın.',
    );
}

/**
 * A file has no check on archiving, only on its return. The other kinds go through requireOpenFile
 * when archived, the item by way of assertUndeclared, so that call must stay there.
 */
export const GUMRUK_TARGETS = {
  dosya: target({ table: istisnaGumrukFiles, onRestore: assertCodeFree }),
  kalem: target({ table: istisnaGumrukItems, onArchive: assertUndeclared, onRestore: requireOpenFile }),
  beyanname: target({
    table: istisnaGumrukDeclarations,
    onArchive: requireOpenFile,
    onRestore: restoreDeclaration,
  }),
  satir: target({ table: istisnaGumrukDeclLines, onArchive: requireOpenFile, onRestore: restoreLine }),
  olay: target({ table: istisnaGumrukEvents, onArchive: requireOpenFile, onRestore: restoreEvent }),
};
