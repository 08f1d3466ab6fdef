import { normalizeImportText } from './list-cells.ts';
import { cellText } from './sheet.ts';

/** What lists write beside a document that no longer counts, also in a column whose heading says nothing of it. */
export const VOID =
  /^(((toptan |perakende )?(satis|alis|alim|satin ?alma) )?fatura(si)? )?(iptal|redd?|ret)( ?edil(di|mis(tir)?))?$|^gecersiz(dir)?$|^iptal (talebi )?(onaylandi|kabul edildi)$|^(silindi|silinmis|taslak|onaylanmadi|imzalanmadi)$|^alici(nin)? (tarafindan )?(reddedil(di|mis)|reddetti|iptal edil(di|mis))$/;
/** In a column that asks whether it was cancelled. */
export const CANCELLED = /^(evet|e|x|1|true|var|iptal edilen|iptalli)$/;

/** "İptal edildi - A2 ile düzeltildi", "İptal (müşteri talebi)", but not "İptal: hayır". */
const WITH_REMARK = /^([^-–(:,;/]+?)\s*(?:\s[-–]\s|[(:,;])\s*(.*)$/;
const DENIED = /^(?:hayir|yok|degil|0|false)\b/;

/** Whether a cell says that its row's document no longer counts, with a remark behind it or without. */
export function isVoid(cell: unknown): boolean {
  const [, mark, remark] = WITH_REMARK.exec(cellText(cell)) ?? [];
  return (
    VOID.test(normalizeImportText(cell)) ||
    (mark !== undefined && VOID.test(normalizeImportText(mark)) && !DENIED.test(normalizeImportText(remark)))
  );
}
