import { isTicked, normalizeImportText } from './list-cells.ts';
import { type Cell, cellText } from './sheet.ts';

/** What lists write beside a document that no longer counts, also in a column whose heading says nothing of it. */
export const VOID =
  /^((((toptan |perakende )?(satis|alis|alim|satin ?alma)|e) )?(fatura(si)?|arsiv) )?(iptal|redd?|ret)( ?edil(di|mis(tir)?)|dir| ol(du|mus(tur)?))?$|^iptal fatura(si)?$|^(gecersiz|hukumsuz)(dir)?$|^(cancell?ed|rejected|deleted|voided|void|draft)$|^iptal (talebi )?(onaylandi|kabul edildi)$|^(silindi|silinmis|taslak|onaylanmadi|imzalanmadi)$|^(alici|satici|musteri|gib|gonderici)(nin)? ((tarafindan|den|dan) )?(reddedil(di|mis)|reddetti|iptal edil(di|mis))$/;
/** In a column that asks whether it was cancelled. */
export const saysCancelled = (answer: Cell): boolean =>
  isTicked(answer) || /^(evet|e|x|1|true|var|yes|y|iptal edilen|iptalli)$/.test(normalizeImportText(answer));

/** "İptal edildi - A2 ile düzeltildi", "İptal (müşteri talebi)", but not "İptal: hayır". */
const WITH_REMARK = /^([^-–(:,;/]+?)\s*(?:\s[-–]\s|[(:,;])\s*(.*)$/;
const DENIED = /^(?:hayir|yok|degil|0|false)\b/;

/** Spares the cells of a long list from being folded. */
const MAYBE_VOID =
  /[iİ]pta|red|ret|rejec|geçers|gecers|GEÇERS|hükü|HÜKÜ|huku|taslak|s[iİ]l[iİ]n|lanmad|cancel|delet|void|draft/i;

/** Whether a cell says that its row's document no longer counts, with a remark behind it or without. */
export function isVoid(cell: unknown): boolean {
  if (typeof cell !== 'string' || !MAYBE_VOID.test(cell)) return false;
  const [, mark, remark] = WITH_REMARK.exec(cellText(cell)) ?? [];
  return (
    VOID.test(normalizeImportText(cell)) ||
    (mark !== undefined && VOID.test(normalizeImportText(mark)) && !DENIED.test(normalizeImportText(remark)))
  );
}

/** A request to cancel may be waiting, or may itself have been refused; a document may not have reached its reader. */
const DISPUTED =
  /iptal|itiraz|mukerrer|storno|\bters kayit|^pasif$|^kullanilmadi$|\bred|\bret\b|onaylanmadi|\bhata(li)?\b|basarisiz|\b(gonderil|iletil)e?me(di|mis)/;
const STANDS = /^(hayir|h|0|false|no|n|yok|gecerli|aktif|iptal (edilme(di|mis)|yok|degil))$/;

/** Whether a document's state leaves open if it counts: "Hatalı", "Gönderilmedi", "İptal talebi reddedildi". */
export function isDisputed(state: unknown): boolean {
  const text = normalizeImportText(state);
  return DISPUTED.test(text) && !STANDS.test(text);
}

/** The same where a column asks whether it was cancelled, and may have sums in place of answers: "Bekliyor". */
export function isAnswerOpen(answer: unknown): boolean {
  const text = normalizeImportText(answer);
  return text !== '' && !STANDS.test(text) && !/^[\d ]+$/.test(text);
}
