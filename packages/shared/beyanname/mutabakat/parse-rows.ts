import { statedUnit } from '../../belge/taninma/amount-unit.ts';
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR, totalDoubts, totalWatcher } from '../../sheets/list-total.ts';
import { rowState } from '../../sheets/row-state.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi } from './columns.ts';
import type { FaturaSatiri } from './invoice-list.ts';
import type { MutabakatLayout } from './layout.ts';
import { HIGHEST_VAT, isVatOf, readInvoice, VAT_RATES, vatRateOf } from './read-invoice.ts';

const LISTED_WARNINGS = 100;
/** About as many as are read within one frame. */
const ROWS_AT_ONCE = 500;

export interface ListWarning {
  /** 0 for what concerns the whole list. */
  rowNo: number;
  message: string;
}

export interface ParsedRows {
  satirlar: FaturaSatiri[];
  /** Without amounts: they count nowhere. */
  iptaller: FaturaSatiri[];
  /** What is missing from the totals stands before what is merely remarkable. */
  warnings: ListWarning[];
  /** Where the list's own figures contradict what was read: only the user can say which is right. */
  doubts: string[];
  skipped: number;
  hiddenWarningCount: number;
}

export const NOTHING_PARSED: ParsedRows = {
  satirlar: [],
  iptaller: [],
  warnings: [],
  doubts: [],
  skipped: 0,
  hiddenWarningCount: 0,
};

/** Two suppliers may use the same number. */
const identityOf = ({ ettn, belgeNo, tarih, karsiVkn, karsiUnvan }: Omit<FaturaSatiri, 'rowNo'>) =>
  ettn ?? (belgeNo && `${belgeNo}|${tarih}|${karsiVkn ?? karsiUnvan}`);

/** The rows below the headings as invoices. `pause` is awaited now and then, for others to have their turn. */
export async function parseMutabakatRows(
  rows: readonly Row[],
  { headerRow, mapping }: Pick<MutabakatLayout, 'headerRow' | 'mapping'>,
  pause?: () => Promise<unknown>,
): Promise<ParsedRows> {
  const satirlar: FaturaSatiri[] = [];
  const iptaller: FaturaSatiri[] = [];
  const leftOut: ListWarning[] = [];
  const remarks: ListWarning[] = [];
  const firstRowOf = new Map<string, number>();
  const discount = (rows[headerRow] ?? []).findIndex((heading) =>
    DISCOUNT.test(normalizeImportText(heading)),
  );
  const hasRates = areRates(rows, headerRow, mapping);
  const unclear = new Set<string>();
  let [withoutVat, withStatus] = [0, 0];
  let isRepeated = false;
  const isTotal = totalWatcher();
  for (const [index, row] of rows.entries()) {
    const rowNo = index + 1;
    if (rowNo % ROWS_AT_ONCE === 0) await pause?.();
    if (index <= headerRow || isEmptyRow(row)) continue;
    const reading = readInvoice(row, mapping, hasRates);
    if ('skipped' in reading) {
      leftOut.push({ rowNo, message: `${reading.skipped}; listeye alınmadı.` });
      if (reading.cancelled) iptaller.push({ rowNo, ...reading.cancelled });
      continue;
    }
    const { belgeNo, ettn, toplamMinor } = reading.invoice;
    const isCarried = !belgeNo && !ettn && row.some((cell) => CARRIED.test(normalizeImportText(cell)));
    if (isCarried || isTotal(belgeNo || ettn ? [] : row, toplamMinor)) {
      leftOut.push({ rowNo, message: 'Toplam ya da devir satırı; listeye alınmadı.' });
      continue;
    }
    const invoice =
      discount < 0
        ? reading.invoice
        : withoutDiscount(reading.invoice, row[mapping.matrah ?? -1], row[discount]);
    satirlar.push({ rowNo, ...invoice });
    remarks.push(...reading.remarks.map((message) => ({ rowNo, message })));
    if (reading.baseAsTotal) withoutVat++;
    const status = mapping.durum === null ? null : rowState(row[mapping.durum]);
    if (status === 'unknown') unclear.add(cellText(row[mapping.durum ?? -1]));
    else if (status) withStatus++;
    if (isOvertaxed(reading.invoice)) remarks.push({ rowNo, message: 'KDV, matrahın %20’sinden fazla.' });
    // Some lists give an invoice one row for each VAT rate, so a repeated one isn't dropped.
    const identity = identityOf(reading.invoice);
    const first = identity && firstRowOf.get(identity);
    if (first) isRepeated = true;
    if (first) remarks.push({ rowNo, message: `Aynı fatura ${first}. satırda da var; ikisi de sayıldı.` });
    else if (identity) firstRowOf.set(identity, rowNo);
  }
  await pause?.();
  if (isRepeated) withOwnTotals(satirlar);
  const odd = satirlar.filter((invoice) => !addsUp(invoice, rows[invoice.rowNo - 1] ?? [], mapping));
  const isMisread = odd.length * 2 > satirlar.length;
  if (!isMisread)
    remarks.push(
      ...odd.map(({ rowNo }) => ({ rowNo, message: 'Matrah ile KDV’nin toplamı, toplam tutara uymuyor.' })),
    );
  await pause?.();
  const unnumbered = satirlar.filter(({ belgeNo, ettn }) => !belgeNo && !ettn);
  if (unnumbered.length * 2 < satirlar.length)
    remarks.push(
      ...unnumbered.map(({ rowNo }) => ({ rowNo, message: 'Fatura numarası boş; fatura sayıldı.' })),
    );
  const doubts = [
    ...(isMisread ? [oddSums(odd)] : []),
    ...unitDoubt(rows, headerRow, mapping),
    ...sidesDoubt(rows, headerRow, mapping),
    ...totalDoubts(rows, headerRow, totalledColumns(satirlar, mapping)),
  ];
  const message = `${formatInteger(withoutVat)} satırda toplam ve KDV yok; toplam olarak matrah alındı.`;
  // Where all bear words of their own, these are the list's for valid ones.
  const ofStatus = `Durumu ${Array.from(unclear, (state) => `“${state}”`).join(', ')} olan faturalar geçerli sayıldı.`;
  const all = [
    ...(withoutVat ? [{ rowNo: 0, message }] : []),
    ...(unclear.size && withStatus ? [{ rowNo: 0, message: ofStatus }] : []),
    ...leftOut,
    ...remarks,
  ];
  const warnings = all.slice(0, LISTED_WARNINGS);
  return {
    satirlar,
    iptaller,
    warnings,
    doubts,
    skipped: leftOut.length,
    hiddenWarningCount: all.length - warnings.length,
  };
}

/** A part of the base stands in another column then, or the VAT isn't this. */
const isOvertaxed = ({ matrahMinor, kdvMinor }: Omit<FaturaSatiri, 'rowNo'>): boolean =>
  matrahMinor !== null &&
  kdvMinor !== null &&
  Math.abs(kdvMinor) > Math.abs(matrahMinor) * HIGHEST_VAT + TOLERATED_MINOR;

const COMPARED_ROWS = 200;

/** "KDV" may hold the rate: then it is a legal one in every row, and no VAT of the amounts beside it. */
function areRates(
  rows: readonly Row[],
  headerRow: number,
  { matrah, kdv, toplam }: MutabakatEslemesi,
): boolean {
  if (kdv === null) return false;
  const taxed = rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS).flatMap((row) => {
    const [base, total] = [matrah, toplam].map((column) =>
      column === null ? null : readNumber(row[column]).value?.abs().toNumber(),
    );
    const vat = vatRateOf(row[kdv]);
    return vat && !row.some(namesTotal) ? [{ vat, base, total }] : [];
  });
  const isRate = ({ vat, base, total }: (typeof taxed)[number]) =>
    base && total
      ? Math.abs(base * (1 + vat / 100) - total) < 1
      : !isVatOf(vat * 100, (base ?? (total ?? 0) - vat) * 100);
  // Of 100 lira it is both.
  const isOfHundred = ({ base }: (typeof taxed)[number]) => base === 100;
  return taxed.every((row) => VAT_RATES.includes(row.vat) && isRate(row)) && !taxed.every(isOfHundred);
}

/** Of what is to be matched with books in lira and kuruş. */
function unitDoubt(rows: readonly Row[], headerRow: number, mapping: MutabakatEslemesi): string[] {
  const name = cellText(rows[headerRow]?.[mapping.toplam ?? mapping.matrah ?? -1]);
  const heading = normalizeImportText(name);
  if (/\b(kalan|acik|bakiye(si)?)\b/.test(heading))
    return [`“${name}” faturaların ödenmemiş kısmı olabilir; fatura tutarı olarak okundu.`];
  const unit = /\bkurus\b/.test(heading) ? 'kuruş' : statedUnit(rows.slice(0, headerRow + 1));
  return unit
    ? [
        `Dosyada tutarların ${unit === 'kuruş' ? unit : `${unit} TL`} olduğu yazıyor, liste ise TL olarak okundu.`,
      ]
    : [];
}

const SIDES = { giden: 'satış', gelen: 'alış' } as const;
/** Folded cells that name an invoice's side alone. "SATIS" is the type of every plain invoice, also of a purchase. */
const SIDE: Readonly<Record<keyof typeof SIDES | 'satis', RegExp>> = {
  giden: /^(giden|kesilen|duzenlenen|verilen)( (e )?(fatura|arsiv))*$/,
  gelen: /^(gelen|alinan|alis|satin ?alma)( (e )?(fatura|faturasi|arsiv))*$/,
  satis: /^(satis|toptan satis|perakende satis)( faturasi)?$/,
};

/** A list of both kinds: each has its own accounts, so one of them is matched with the wrong ones. */
function sidesDoubt(rows: readonly Row[], headerRow: number, mapping: MutabakatEslemesi): string[] {
  const below = rows.slice(headerRow + 1);
  const used = [mapping.karsiUnvan, mapping.belgeNo, mapping.matrah, mapping.kdv, mapping.toplam];
  for (const column of (rows[headerRow] ?? []).keys()) {
    if (used.includes(column)) continue;
    const texts = below.flatMap((row) => {
      const cell = row[column];
      return typeof cell === 'string' && MAYBE_SIDE.test(cell) ? [normalizeImportText(cell)] : [];
    });
    const countOf = (side: keyof typeof SIDE) => texts.filter((text) => SIDE[side].test(text)).length;
    const [bought, sold] = [countOf('gelen'), countOf('giden') + countOf('satis')];
    if (bought && sold)
      return [
        `Listede hem ${SIDES.giden} (${formatInteger(sold)}) hem ${SIDES.gelen} (${formatInteger(bought)}) faturaları var; hepsi aynı yönde sayıldı. Yalnız birini içeren bir liste yükleyin.`,
      ];
  }
  return [];
}
const MAYBE_SIDE = /^\s*(g[ei]|kes|d[üu]z|ver|al|sat|top|per)/i;

/** Where each row of an invoice repeats the total of all of them, the row's own is its base and its VAT. */
function withOwnTotals(invoices: FaturaSatiri[]): void {
  const parts = Map.groupBy(invoices, (invoice) => identityOf(invoice) || invoice.rowNo);
  for (const own of parts.values()) {
    const [{ toplamMinor } = { toplamMinor: 0 }, another] = own;
    if (!another || own.some((part) => part.toplamMinor !== toplamMinor || part.matrahMinor === null))
      continue;
    const ownTotals = own.map(({ matrahMinor, kdvMinor }) => (matrahMinor ?? 0) + (kdvMinor ?? 0));
    const sum = ownTotals.reduce((all, total) => all + total, 0);
    if (Math.abs(sum - toplamMinor) > TOLERATED_MINOR) continue;
    for (const [at, part] of own.entries()) part.toplamMinor = ownTotals[at] ?? 0;
  }
}

/** "Önceki aydan devir" */
const CARRIED = /^(\w+ ){0,2}(devir|devreden|nakil|nakli yekun)( (toplam|tutar|bakiye))?$/;

/** Its amount, not its rate. */
const DISCOUNT = /^(?!.*(%|oran|haric|dahil|sonra|matrah)).*(iskonto|indirim)/;

/** The base of a list that names what was sold before its discount: VAT and total know only what is left. */
function withoutDiscount<Invoice extends Omit<FaturaSatiri, 'rowNo'>>(
  invoice: Invoice,
  baseCell: Cell,
  discountCell: Cell,
): Invoice {
  const { matrahMinor, kdvMinor, toplamMinor } = invoice;
  const [base, discount] = [baseCell, discountCell].map((cell) => readNumber(cell).value?.toNumber());
  if (!base || !discount || !matrahMinor || kdvMinor === null) return invoice;
  const left = Math.round(matrahMinor * (1 - Math.abs(discount / base)));
  return Math.abs(left + kdvMinor - toplamMinor) <= TOLERATED_MINOR &&
    Math.abs(matrahMinor - left) > TOLERATED_MINOR
    ? { ...invoice, matrahMinor: toplamMinor - kdvMinor }
    : invoice;
}

/** Of communication or lodging, which lists seldom have a column for. */
const HIGHEST_OTHER_TAX = 0.15;

/** Base and VAT are the total, less what was withheld, or with another tax or a discount that the row names. */
function addsUp(
  { matrahMinor, kdvMinor, toplamMinor }: FaturaSatiri,
  row: Row,
  mapping: MutabakatEslemesi,
): boolean {
  if (matrahMinor === null || kdvMinor === null) return true;
  const difference = Math.abs(matrahMinor + kdvMinor) - Math.abs(toplamMinor);
  if (Math.abs(difference) <= TOLERATED_MINOR) return true;
  if (difference > 0 && difference <= Math.abs(kdvMinor)) return true;
  if (difference < 0 && -difference <= Math.abs(matrahMinor) * HIGHEST_OTHER_TAX) return true;
  const used = [mapping.matrah, mapping.kdv, mapping.toplam];
  return row.some((cell, column) => {
    const { value } = used.includes(column) ? { value: null } : readNumber(cell);
    return value && Math.abs(Math.abs(difference) - value.abs().toNumber() * 100) <= TOLERATED_MINOR;
  });
}

function oddSums(invoices: readonly FaturaSatiri[]): string {
  const [first] = invoices;
  const base = formatMoneyMinor(first?.matrahMinor ?? 0);
  return `${formatInteger(invoices.length)} faturada matrah ile KDV’nin toplamı, toplam tutara uymuyor: ${first?.rowNo}. satırda matrah ${base}, KDV ${formatMoneyMinor(first?.kdvMinor ?? 0)}, toplam ${formatMoneyMinor(first?.toplamMinor ?? 0)}. Sütunlar yanlış eşlenmiş olabilir.`;
}

function totalledColumns(invoices: readonly FaturaSatiri[], mapping: MutabakatEslemesi) {
  const byRow = new Array<FaturaSatiri | undefined>((invoices.at(-1)?.rowNo ?? 0) + 1);
  for (const invoice of invoices) byRow[invoice.rowNo - 1] = invoice;
  return (['matrah', 'kdv', 'toplam'] as const).flatMap((key) => {
    const column = mapping[key];
    if (column === null) return [];
    const amountAt = (at: number) => {
      const invoice = byRow[at];
      return invoice && (invoice[`${key}Minor`] ?? 0);
    };
    const amounts = { get: amountAt, has: (at: number) => byRow[at] !== undefined };
    return { label: MUTABAKAT_SUTUN_ADLARI[key].toLocaleLowerCase('tr'), column, amounts };
  });
}
