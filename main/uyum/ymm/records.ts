/*
 * Checks and stores the adviser's files and their items, and moves both into and out of the
 * archive. A save looks at the company first, then at the state of the file, then at the rules
 * between the fields, and only after that writes the record and its audit entry. An item is found
 * by its id or by its line in the file, so saving a line again updates the record it already has.
 * Coming back from the archive runs through the same period and binding checks as a save.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { ymmDosyaKaydet, ymmDurumDegistir, ymmKalemKaydet } from '#shared/contracts/uyum/ymm.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { basisJson } from '#shared/money/settled.ts';
import { ymmBinding } from '#shared/uyum/ymm/bindings.ts';
import { findById } from '../../db/history/save.ts';
import { ymmFiles, ymmItems } from '../../db/schema/index.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import { listYmmItems, type YmmFileRow, type YmmItemRow } from '../../db/stores/uyum/ymm.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { setArchiveStatus, upsert } from '../../router/records.ts';
import { checkedBasis, lastChecks } from './checked.ts';

const FILE_AUDIT = 'ymm_dosyalar';
const ITEM_AUDIT = 'ymm_kalemler';

/**
 * Says nothing about the status: an archived file passes, as setYmmStatus needs it. Whoever edits
 * goes through requireOpenFile instead.
 */
export const requireFile = (
  ctx: Pick<HandlerContext, 'db'>,
  named: { id: string; companyId: string },
): YmmFileRow => requireOwned(ctx, ymmFiles, named, 'YMM dosyası');

/**
 * Every save of a file or an item that already has a file passes here, so the archive stays as it
 * was.
 */
function requireOpenFile(ctx: HandlerContext, named: { id: string; companyId: string }): YmmFileRow {
  const file = requireFile(ctx, named);
  if (file.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Arşivdeki YMM dosyası düzenlenemez. Önce dosyayı yeniden etkinleştirin.');
  return file;
}

function checkPeriod(
  { db }: HandlerContext,
  { companyId, periodId, year }: Pick<YmmFileRow, 'companyId' | 'periodId' | 'year'>,
): void {
  // Without a period the file stands for its year alone, and there is nothing to compare.
  if (!periodId) return;
  const period = getFiscalPeriod(db, periodId);
  // A period that wasn't found fails here too, because undefined never equals the company's id.
  // The lines below can rely on having one.
  if (period?.companyId !== companyId) throw fieldError('periodId', 'Seçilen dönem bu şirkete ait değil.');
  if (period.year !== year) throw fieldError('year', 'Dosyanın yılı seçilen dönemin yılıyla aynı olmalıdır.');
  // Only the period that ends a fiscal year will do. A half-year period is turned away even though
  // its year matches.
  if (!companyYears(db, companyId).closesYear(period))
    throw fieldError('periodId', 'YMM dosyası yıllık beyanname içindir; geçici dönem seçilemez.');
}

export function saveFile(input: InputOf<typeof ymmDosyaKaydet>, ctx: HandlerContext): YmmFileRow {
  const { companyId, id, version, ...values } = input;
  const { taxKind, year, phase } = values;
  requireActiveCompany(ctx, companyId);
  // Null stands for a new file, which has no earlier state to check or to audit.
  const before = id ? requireOpenFile(ctx, { id, companyId }) : null;
  checkPeriod(ctx, input);
  // The other return has none of these lines: they would vanish from the file.
  if (before && before.taxKind !== taxKind && listYmmItems(ctx.db, [before.id]).length)
    throw fieldError(
      'taxKind',
      'Kalemi olan dosyanın vergi türü değiştirilemez. Öbür beyanname için yeni bir dosya açın.',
    );
  const saved = upsert(
    ctx,
    ymmFiles,
    { id, version },
    values,
    { companyId },
    { created: 'YMM dosyası eklendi', updated: 'YMM dosyası güncellendi' },
  );
  // Spreading null adds nothing, so the entry of a new file has no before.
  auditRecord(ctx, {
    table: FILE_AUDIT,
    id: saved.id,
    companyId,
    ...(before && { before: { phase: before.phase, year: before.year } }),
    after: { phase, year, taxKind },
  });
  return saved;
}

/**
 * Tells an unknown line from one that belongs to the other tax; both are reported on kalemId.
 */
function checkBinding(kalemId: string, { taxKind }: YmmFileRow): void {
  const binding = ymmBinding(kalemId);
  if (!binding)
    throw fieldError(
      'kalemId',
      'Bu kalem YMM dosyasındaki Ar-Ge, teknokent, patent ve ihracat kalemleri arasında değil.',
    );
  if (binding.vergi !== taxKind)
    throw fieldError('kalemId', 'Bu kalem dosyanın vergi türüyle (kurumlar / gelir vergisi) uyumlu değil.');
}

type ItemInput = InputOf<typeof ymmKalemKaydet>;

/** The named record, else the one that the file already has of the item. */
function currentItem(ctx: HandlerContext, { id, companyId, fileId, kalemId }: ItemInput): YmmItemRow | null {
  // The search by line also finds archived records, so saving an archived line again fails below
  // rather than adding a second record for it.
  const current = id
    ? findById(ctx, ymmItems, id)
    : listYmmItems(ctx.db, [fileId]).find((item) => item.kalemId === kalemId);
  if (!current) {
    // An id that leads nowhere is an error, while a line without a record simply means that a new
    // one will be created.
    if (id) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Kalem kaydı'));
    return null;
  }
  // An id can't be used to move a record: company, file and line must all be the ones it was saved
  // with.
  if (current.companyId !== companyId || current.fileId !== fileId || current.kalemId !== kalemId)
    throw fieldError('id', 'Kalem kaydı bu dosyaya ait değil.');
  if (current.status !== 'aktif')
    throw fieldError('id', 'Arşivdeki kalem kaydı düzenlenemez. Önce yeniden etkinleştirin.');
  return current;
}

export function saveItem(input: ItemInput, ctx: HandlerContext): YmmItemRow {
  const { companyId, fileId, id: _, version, kalemId, ...values } = input;
  const { declaredMinor, docState, docRef } = values;
  requireActiveCompany(ctx, companyId);
  const file = requireOpenFile(ctx, { id: fileId, companyId });
  checkBinding(kalemId, file);
  if (docState === 'var' && !docRef)
    throw fieldError('docRef', 'Belgenin var olduğunu kaydetmek için belge adını ya da numarasını yazın.');
  const before = currentItem(ctx, input);
  // The item keeps what the last check said at the time of this save. When a later check brings
  // another amount, the difference shows that the item has to be looked at again.
  const check = lastChecks(ctx.db, [file])(file);
  // A caller who found no record himself sends neither id nor version; both then come from the
  // record that currentItem found.
  const saved = upsert(
    ctx,
    ymmItems,
    { id: before?.id, version: version ?? before?.version },
    { ...values, basisJson: basisJson(checkedBasis(check, kalemId)) },
    { companyId, fileId, kalemId },
    { created: 'Kalem dosyaya eklendi', updated: 'Kalem kaydı güncellendi' },
  );
  auditRecord(ctx, {
    table: ITEM_AUDIT,
    id: saved.id,
    companyId,
    ...(before && { before: { declaredMinor: before.declaredMinor, docState: before.docState } }),
    after: { kalemId, declaredMinor, docState },
  });
  return saved;
}

/** A return from the archive passes the checks of a save. */
export function setYmmStatus(change: InputOf<typeof ymmDurumDegistir>, ctx: HandlerContext) {
  const { companyId, target, status } = change;
  const returns = status === 'aktif';
  if (target === 'dosya') {
    const file = requireFile(ctx, change);
    // The checks apply only to a return. Archiving passes without them, even if the period or the
    // company would no longer allow a save.
    setArchiveStatus(
      ctx,
      ymmFiles,
      file,
      change,
      () => {
        if (!returns) return;
        requireActiveCompany(ctx, companyId);
        checkPeriod(ctx, file);
      },
      FILE_AUDIT,
    );
  } else {
    const item = requireOwned(ctx, ymmItems, change, 'Kalem');
    setArchiveStatus(
      ctx,
      ymmItems,
      item,
      change,
      () => {
        // The file has to be active before its item can be, so a file that was archived along the
        // way is brought back first.
        if (returns) checkBinding(item.kalemId, requireOpenFile(ctx, { id: item.fileId, companyId }));
      },
      ITEM_AUDIT,
    );
  }
  return { ok: true } as const;
}
