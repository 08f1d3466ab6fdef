// What the lists of accounting programs call the paper behind a row. Each name is a whole cell's.
import { normalizeImportText } from './list-cells.ts';
import type { Cell, Row } from './sheet.ts';

const OF_TRADE =
  'alinan|verilen|satis|alis|alim|satin ?alma|toptan|perakende|musteri|tedarikci|fiyat|e|sevk|tasima|iade|konsinye';
/** An "irsaliyeli fatura" is an invoice. */
const BEFORE_INVOICE = new RegExp(
  `^(?:e )?pro ?forma(?: fatura\\w*)?$|^(?:(?:${OF_TRADE}) )*(?:siparis(?:i|ler)?|teklif(?:i|ler)?|irsaliye(?:si|leri)?)(?: (?:fisi|formu|mektubu))?$|^pro ?forma invoices?$|^(?:(?:sales?|purchase) )?(?:orders?|quot(?:e|ation)s?)$|^(?:delivery note|waybill)s?$`,
);
/** Spares the cells of a long list from being folded. */
const MAYBE_BEFORE_INVOICE = /forma|tekl[iİ]f|s[iİ]par[iİ][şs]|[iİ]rsal[iİ]ye|order|quot|delivery|waybill/i;

/** Papers that come before an invoice, or go with the goods: "Toptan Satış İrsaliyesi", "Fiyat Teklifi". */
export const isBeforeInvoice = (cell: Cell): boolean =>
  typeof cell === 'string' &&
  MAYBE_BEFORE_INVOICE.test(cell) &&
  BEFORE_INVOICE.test(normalizeImportText(cell));

/** Of folded text; what was received has a group of its own. */
export const PAYMENT_PAPER =
  /^(?:(?:cari|kasa|banka|nakit|kredi karti|pos) )?(?:(tahsil\w*|collections?)|odeme\w*|tediye\w*|payments?)(?: (?:fisi|makbuzu|dekontu|islemi))?$/;
const OTHER_PAYMENT =
  /^(?:(?:gelen|giden|cari|banka) )?(?:havale\w*|eft|virman\w*)(?: (?:eft|havale|fisi|dekontu))*$|^(?:(?:alinan|verilen|musteri|firma|kendi) )?(?:cek|senet)\w*(?: (?:girisi|cikisi|tahsili|odemesi|bordrosu))?$|^(?:cari )?(?:mahsup|acilis|devir|banka islem|kredi karti) fisi$/;

/** What pays invoices, or carries them forward, and is none: "Gelen Havale/EFT", "Çek Girişi", "Mahsup Fişi". */
export function isPaymentPaper(cell: Cell): boolean {
  const name = typeof cell === 'string' ? normalizeImportText(cell) : '';
  return PAYMENT_PAPER.test(name) || OTHER_PAYMENT.test(name);
}

/** Of folded text: whoever wrote the invoice writes it, too. */
export const CREDIT_NOTE = /^credit (?:note|memo)s?$/;

/** Of folded text: "Satınalma İade Faturası", "IADE", "Satıştan iadeler", "E-Arşiv İade", "Müşteri İadesi", "Return". */
export const RETURN_TYPE =
  /^credit (?:note|memo)s?$|^(?:(?:sales?|purchase) )?(?:returns?|refunds?)(?: invoices?)?$|^(?:(?:e ?arsiv|e ?fatura|fatura|kismi|tam|musteri(?:den)?|hizmet|[sa]|toptan|perakende|satis(?:tan|lardan)?|satin ?alma(?:dan)?|alis(?:tan|lardan)?|alim(?:dan|lardan)?|tevkifat(?:li)?|ytb|mal|urun) ?)*iad(?:e\w*(?: (?:satis|alis|alim|alinan|edilen))?(?: fatura\w*)?)?$/;

/** Spares the cells of a long list from being folded. */
const MAYBE_RETURN = /[iİ]ad|return|refund|credit/i;

export const isReturnPaper = (cell: Cell): boolean =>
  typeof cell === 'string' && MAYBE_RETURN.test(cell) && RETURN_TYPE.test(normalizeImportText(cell));

/** "Kaynak belge", "İrsaliye türü", "Ödeme şekli": what an invoice was made of, or how it was paid. */
const BEHIND_INVOICE = /\b(kaynak|siparis|irsaliye|teklif|odeme|tahsil)\w*/;
const REMARK = /\b(aciklama|not)\w*/;

/**
 * The columns in which an order or a payment is the one behind a row's paper. `type` is the column that tells the paper:
 * beside it remarks don't.
 */
export function columnsBehind(headings: Row, type: number | null): ReadonlySet<number> {
  return new Set(
    headings.flatMap((heading, column) => {
      const text = column === type ? '' : normalizeImportText(heading);
      return BEHIND_INVOICE.test(text) || (type !== null && REMARK.test(text)) ? [column] : [];
    }),
  );
}
