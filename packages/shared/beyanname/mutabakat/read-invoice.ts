import { parseImportCellDate } from '../../belge/imports/cells.ts';
import type { Decimal } from '../../money/decimal.ts';
import { minorToDecimal, toMinor } from '../../money/minor.ts';
import { normalizeImportText, readDate, readNumber, withoutRateWords } from '../../sheets/list-cells.ts';
import { isTotalLabel, TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { currencyCalled, foreignCurrencyIn } from '../../sheets/money-cell.ts';
import { isBeforeInvoice, isPaymentPaper, isReturnPaper } from '../../sheets/paper-names.ts';
import { type Cell, cellText, normalizeText, type Row } from '../../sheets/sheet.ts';
import { isVatOf, ROUNDED_MINOR } from '../../sheets/vat-rates.ts';
import { isAnswerOpen, isDisputed, isVoid, saysCancelled } from '../../sheets/void-rows.ts';
import { formatNumber } from '../../text/display.ts';
import { foldChars } from '../../text/folding.ts';
import { wholeInLira } from '../efatura/lira.ts';
import { CUSTOMS_TAX_NO } from '../efatura/merge.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi, type MutabakatSutunu } from './columns.ts';
import { type FaturaSatiri, faturaTuruOf } from './invoice-list.ts';

export type AmountCell =
  { kind: 'bos' } | { kind: 'hata'; message: string } | { kind: 'deger'; minor: number };

function inMinor(amount: Decimal): AmountCell {
  const minor = Number(toMinor(amount));
  return Number.isSafeInteger(minor)
    ? { kind: 'deger', minor }
    : { kind: 'hata', message: 'Tutar çok büyük' };
}

export function readAmount(cell: Cell): AmountCell {
  const { value, error } = readNumber(cell);
  if (error) return { kind: 'hata', message: error };
  return value ? inMinor(value) : { kind: 'bos' };
}

/** Day numbers before it are counts and sums, not the dates of electronic invoices. */
const FIRST_DAY = '2010-01-01';

export function dayOf(cell: Cell): string | null {
  // 20250307
  if (typeof cell !== 'number' || /^20\d{6}$/.test(String(cell))) return readDate(cell);
  const date = parseImportCellDate(cell);
  return date && date >= FIRST_DAY ? date : null;
}

/** A spreadsheet drops the zeros with which a tax number begins. */
const taxNoOf = (cell: Cell): string | null =>
  cellText(cell)
    .replace(/\s/g, '')
    .replace(/^\d{8,9}$/, (digits) => digits.padStart(10, '0')) || null;

/** The dot of "34.125" parts no thousands in an exchange rate. */
const rateOf = (cell: Cell): Decimal | null =>
  readNumber(typeof cell === 'string' ? cell.trim().replace(/^(\d+)\.(\d+)$/, '$1,$2') : cell).value;

function impliedRate(amount: Cell, lira: Cell): Decimal | null {
  const [foreign, converted] = [readNumber(amount).value, readNumber(lira).value];
  return foreign && converted && !foreign.isZero() ? converted.div(foreign) : null;
}

/** The invoice types IADE and TEVKIFATIADE, folded like the patterns below. */
const RETURN = /iade|\biad$/;
/** Other papers in a list of all documents. */
const NO_INVOICE = /^(tahsilat( makbuzu)?|tediye( makbuzu)?|(alacak |borc )?dekont(u)?)$/;
/** Spares the cells of a long list from being folded. */
const MAYBE_NO_INVOICE = /^\s*(ta|ted|al|bor|dek)/i;
/** In a column that asks whether the invoice is valid. */
const INVALID = /^(gecersiz|hayir)$/;
/** "GİB'den iptal edildi", "Bekliyor (Taslak)", but not "A1 iptal edildi" */
const CANCELLED_BY = /^\D*\b(iptal ?edil(di|mis)|taslak)$/;

/** What a remark or a number says of an invoice: "A1 nolu fatura iadesi", "İptal fatura", "IAD2025000000001" */
const mayBeTakenBack = (cell: Cell): boolean =>
  typeof cell === 'string' &&
  /[iİ]ad[e\d]|[iİ]ptal/i.test(cell) &&
  /\b(iade(si)?|iptal(i)?)\b|^iad\d/.test(normalizeImportText(cell)) &&
  !NOT_TAKEN_BACK.test(normalizeImportText(cell));
const NOT_TAKEN_BACK =
  /\b(kdv|vergi) iade|\b(iptal|iade)\b.*\b(yok|degil|edilme|edile|alinma|suresi|hakki|sartli|kabul edilme)/;

export type RowReading =
  /** One that was cancelled tells so of earlier lists. */
  | { skipped: string; cancelled?: Omit<FaturaSatiri, 'rowNo'> }
  | {
      invoice: Omit<FaturaSatiri, 'rowNo'>;
      remarks: string[];
      /** The row tells neither its total nor its VAT. */
      baseAsTotal: boolean;
      /** Words by which it may be a return or have been cancelled, though it was read as neither. */
      mayBeVoid: string | null;
    };

/** Amounts that are in lira already may stand beside the currency in which the invoice was issued. */
export const isForeignCurrency = (cell: Cell): boolean =>
  typeof cell === 'string' && (currencyCalled(cell) ?? 'TRY') !== 'TRY';
export const isLira = (cell: Cell): boolean =>
  ['', '-'].includes(cellText(cell)) || currencyCalled(cell) === 'TRY';
export const isCurrency = (cell: Cell): boolean => isForeignCurrency(cell) || isLira(cell);

/** More than it no VAT makes of a base: a part of it was withheld then, and the total tells nothing of the base. */
export const HIGHEST_VAT = 0.2;

/** The base of a list that has none: what the total holds beside the VAT. */
function baseWithin(total: number, vat: number | undefined, type: string): number | undefined {
  if (vat === undefined || /tevkifat/.test(foldChars(type))) return undefined;
  const base = total - vat;
  return Math.abs(vat) <= Math.abs(base) * HIGHEST_VAT + TOLERATED_MINOR ? base : undefined;
}

/** Per cent: "%20", 20 or, as spreadsheets keep it, 0.2. */
export function vatRateOf(cell: Cell): number | null {
  const rate = readNumber(withoutRateWords(cell)).value?.toNumber() ?? null;
  return rate !== null && rate > 0 && rate < 1 ? Math.round(rate * 100) : rate;
}
/** What a list without a column for it has as VAT: its rate times the base, or what a legal rate makes of the difference. */
function vatWithin(
  base: number | undefined,
  total: number | undefined,
  rate: number | null,
  /** It raised what each amount was rounded by. */
  exchangeRate: number,
): number | undefined {
  if (rate !== null && base !== undefined) return Math.round((base * rate) / 100);
  if (rate !== null && total !== undefined) return Math.round((total * rate) / (100 + rate));
  if (base === undefined || total === undefined) return undefined;
  // Lists leave the VAT of exempt sales blank: their base is all there is to pay.
  return base === total
    ? 0
    : Math.abs(total) > Math.abs(base) &&
        isVatOf(Math.abs(total - base), Math.abs(base), ROUNDED_MINOR * Math.max(exchangeRate, 1))
      ? total - base
      : undefined;
}

/**
 * A row as an invoice in lira, or why it is none. What stands as its VAT may be the rate of it; `headed` is the currency
 * that the headings of its amounts name, and `inLira` the column that has its total once more, in lira. `asides` are the
 * columns in which an order or a payment is the one behind the invoice.
 */
export function readInvoice(
  row: Row,
  mapping: MutabakatEslemesi,
  hasRates = false,
  headed: string | null = null,
  inLira: number | null = null,
  asides: ReadonlySet<number> = new Set(),
): RowReading {
  const cell = (key: MutabakatSutunu): Cell => {
    const column = mapping[key];
    return column === null ? null : row[column];
  };
  const text = (key: MutabakatSutunu) => normalizeText(cell(key));
  const remarks: string[] = [];

  const tarih = dayOf(cell('tarih'));
  if (!tarih) return { skipped: whyNoDate(row, text('tarih')) };
  const identity = {
    belgeNo: /[\p{L}\d]/u.test(text('belgeNo')) ? text('belgeNo') : null,
    ettn: text('ettn').toLowerCase() || null,
    tarih,
    karsiVkn: taxNoOf(cell('karsiVkn')),
    karsiUnvan: text('karsiUnvan') || null,
  };
  const asCancelled = (skipped: string): RowReading => ({
    skipped,
    cancelled: { ...identity, matrahMinor: null, kdvMinor: null, toplamMinor: 0, iade: false },
  });
  const isOther = (one: Cell) =>
    isBeforeInvoice(one) ||
    (typeof one === 'string' && MAYBE_NO_INVOICE.test(one) && NO_INVOICE.test(normalizeImportText(one)));
  // How an invoice was paid may stand in any column, and no payment has VAT.
  const other =
    isPaymentPaper(cell('tip')) && !readNumber(cell('kdv')).value?.gt(0)
      ? cell('tip')
      : row.find((one, at) => at !== mapping.karsiUnvan && !asides.has(at) && isOther(one));
  if (other) return { skipped: `Belge türü "${normalizeText(other)}", fatura değil` };
  if (isVoid(cell('iptal')) || saysCancelled(cell('iptal')) || dayOf(cell('iptal')))
    return asCancelled(`Fatura iptal edilmiş ("${text('iptal')}")`);
  if (isVoid(cell('tip'))) return asCancelled(`Fatura iptal edilmiş ("${text('tip')}")`);
  if (isVoid(cell('karsiUnvan'))) return asCancelled(`Fatura iptal edilmiş ("${text('karsiUnvan')}")`);
  if (isVoid(cell('belgeNo'))) return { skipped: `Fatura numarası yerine "${text('belgeNo')}" yazıyor` };
  const status = normalizeImportText(cell('durum'));
  if (isVoid(cell('durum')) || INVALID.test(status) || CANCELLED_BY.test(status))
    return asCancelled(`Faturanın durumu "${text('durum')}"`);
  if (isAnswerOpen(cell('iptal')))
    remarks.push(`Faturanın iptal bilgisi "${text('iptal')}"; geçerli sayıldı.`);
  if (isDisputed(cell('durum'))) remarks.push(`Faturanın durumu "${text('durum')}"; geçerli sayıldı.`);
  else if (isDisputed(cell('tip'))) remarks.push(`Faturanın tipi "${text('tip')}"; geçerli sayıldı.`);

  let rate: Decimal | null = null;
  // "$600,00"
  const ofAmount = foreignCurrencyIn(cell('toplam')) ?? foreignCurrencyIn(cell('matrah')) ?? headed;
  if (!isLira(cell('paraBirimi')) || ofAmount) {
    const currency = text('paraBirimi') || ofAmount;
    rate = rateOf(cell('kur')) ?? impliedRate(cell('toplam') ?? cell('matrah'), row[inLira ?? -1]);
    if (!rate?.gt(0)) return { skipped: `Fatura ${currency} cinsinden ve TL kuru yok` };
    remarks.push(`${currency} tutarları ${formatNumber(rate, 4)} kuruyla TL’ye çevrildi.`);
  }

  const amounts: Partial<Record<MutabakatSutunu, number>> = {};
  for (const key of ['matrah', 'kdv', 'toplam'] as const) {
    if (key === 'kdv' && hasRates) continue;
    const read = readAmount(cell(key));
    const amount = rate && read.kind === 'deger' ? inMinor(minorToDecimal(read.minor).times(rate)) : read;
    // "Muaf", "İstisna"
    const isUntaxed = () => readNumber(cell('matrah')).value?.eq(readNumber(cell('toplam')).value ?? 0);
    if (amount.kind === 'hata' && key === 'kdv' && isUntaxed()) amounts.kdv = 0;
    else if (amount.kind === 'hata') return { skipped: `${MUTABAKAT_SUTUN_ADLARI[key]}: ${amount.message}` };
    if (amount.kind === 'deger') amounts[key] = amount.minor;
  }
  if (rate && amounts.toplam !== undefined)
    amounts.toplam = wholeInLira(amounts.toplam, amounts.matrah, amounts.kdv);
  const vatRate = hasRates ? vatRateOf(cell('kdv')) : null;
  // What is payable then lacks a part of the VAT.
  const isWithheld = /tevkifat/.test(foldChars(text('tip')));
  const mayHoldVat = hasRates || (!isWithheld && (mapping.kdv === null || amounts.matrah === amounts.toplam));
  const kdv =
    amounts.kdv ??
    (mayHoldVat ? vatWithin(amounts.matrah, amounts.toplam, vatRate, rate?.toNumber() ?? 1) : undefined);
  const toplam = amounts.toplam ?? (amounts.matrah === undefined ? undefined : amounts.matrah + (kdv ?? 0));
  if (toplam === undefined) return { skipped: 'Tutar boş' };
  const matrah = amounts.matrah ?? baseWithin(toplam, kdv, text('tip'));

  const iade = toplam < 0 || isReturnPaper(cell('tip')) || RETURN.test(normalizeImportText(cell('tip')));
  const remark = iade ? undefined : row.find(mayBeTakenBack);
  const mayBeVoid = remark && !remarks.length ? normalizeText(remark) : null;
  if (mayBeVoid) remarks.push(`Satırda "${mayBeVoid}" yazıyor; geçerli ve iade olmayan fatura sayıldı.`);
  const signed = (minor: number) => (iade && minor > 0 ? -minor : minor);
  return {
    invoice: {
      ...identity,
      matrahMinor: matrah === undefined ? null : signed(matrah),
      kdvMinor: kdv === undefined ? null : signed(kdv),
      toplamMinor: signed(toplam),
      iade,
      ...faturaTuruOf({
        type: text('tip'),
        profile: text('senaryo'),
        vatMinor: kdv,
        isForeign: rate !== null || row.some(isForeignCurrency),
        isOfExports: identity.karsiVkn === CUSTOMS_TAX_NO,
      }),
    },
    remarks,
    mayBeVoid,
    baseAsTotal: amounts.toplam === undefined && kdv === undefined,
  };
}

function whyNoDate(row: Row, written: string): string {
  if (row.some(isTotalLabel)) return 'Toplam satırı';
  return written ? `Tarih okunamadı: "${written}"` : 'Tarih boş';
}
