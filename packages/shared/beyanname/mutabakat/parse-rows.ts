import { currencyOfTitle } from '../../belge/muavin/named-currency.ts';
import { statedUnit } from '../../belge/taninma/amount-unit.ts';
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR, totalDoubts, totalWatcher } from '../../sheets/list-total.ts';
import { answerIn, hasFailed, rowState } from '../../sheets/row-state.ts';
import { type Cell, cellText, isEmptyRow, type Row } from '../../sheets/sheet.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import { MUTABAKAT_SUTUN_ADLARI, type MutabakatEslemesi } from './columns.ts';
import type { FaturaSatiri } from './invoice-list.ts';
import { currencyOfAmounts, isVatRate, type MutabakatLayout } from './layout.ts';
import { OF_TYPE, withMarksInWords } from './letter-marks.ts';
import {
  dayOf,
  HIGHEST_VAT,
  isLira,
  isVatOf,
  readInvoice,
  VAT_RATES,
  vatRateOf,
  vatRatesOn,
} from './read-invoice.ts';
import {
  continuedRows,
  endsWithSum,
  identityOf,
  itemsBelow,
  itemsOfSameDay,
  rowsOfWhole,
  sumsBetween,
  withOwnTotals,
} from './repeated-rows.ts';
import { DISCOUNT, LEFT, ROWS_AT_ONCE, withWholeAmounts } from './whole-amounts.ts';

const LISTED_WARNINGS = 100;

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

/** The rows below the headings as invoices. `pause` is awaited now and then, for others to have their turn. */
export async function parseMutabakatRows(
  list: readonly Row[],
  { headerRow, mapping: chosen }: Pick<MutabakatLayout, 'headerRow' | 'mapping'>,
  pause?: () => Promise<unknown>,
): Promise<ParsedRows> {
  const marked = await withMarksInWords(list, headerRow, chosen, pause);
  const { rows, mapping, hasRates, notes } = await withWholeAmounts(
    marked.rows,
    headerRow,
    marked.mapping,
    areRates(list, headerRow, chosen),
    pause,
  );
  let satirlar: FaturaSatiri[] = [];
  const iptaller: FaturaSatiri[] = [];
  let leftOut: ListWarning[] = [];
  let remarks: ListWarning[] = [];
  const firstRowOf = new Map<string, number>();
  const discount = (rows[headerRow] ?? []).findIndex((heading) =>
    DISCOUNT.test(normalizeImportText(heading)),
  );
  const returned = (rows[headerRow] ?? []).findIndex(
    (heading, column) => column !== mapping.tip && RETURNED.test(normalizeImportText(heading)),
  );
  const unclear = new Set<string>();
  let [withoutVat, withStatus] = [0, 0];
  let isRepeated = false;
  const takenBack: string[] = [];
  const isTotal = totalWatcher();
  const undated = new Map<FaturaSatiri, FaturaSatiri[]>();
  const ofSameDay = new Map<FaturaSatiri, FaturaSatiri[]>();
  let dated: { day: Cell; invoice: FaturaSatiri | null } | null = null;
  let section: Section | null = null;
  const inLira = totalInLira(rows, headerRow, mapping);
  const currency = currencyOfAmounts(rows[headerRow] ?? [], mapping);
  for (const [index, printed] of rows.entries()) {
    const rowNo = index + 1;
    if (rowNo % ROWS_AT_ONCE === 0) await pause?.();
    section = sectionOf(printed, mapping.tarih) ?? section;
    if (isEmptyRow(printed)) dated = null;
    if (index <= headerRow || isEmptyRow(printed)) continue;
    const day = printed[mapping.tarih ?? -1];
    if (dayOf(day)) dated = { day, invoice: null };
    const isOfSameDay = dated !== null && !cellText(day) && isInvoiceOfItsOwn(printed, mapping);
    const row = isOfSameDay ? printed.with(mapping.tarih ?? -1, dated?.day) : printed;
    const reading = readInvoice(row, mapping, hasRates, currency, inLira);
    if ('skipped' in reading) {
      leftOut.push({ rowNo, message: `${reading.skipped}; listeye alınmadı.` });
      if (reading.cancelled) iptaller.push({ rowNo, ...reading.cancelled });
      const above = satirlar.at(-1);
      const own = above && belowInvoice(row, rows[above.rowNo - 1] ?? [], mapping);
      const item = own && readInvoice(own, mapping, hasRates, currency, inLira);
      if (above && item && 'invoice' in item)
        undated.set(above, [...(undated.get(above) ?? []), { rowNo, ...item.invoice }]);
      continue;
    }
    if (section === 'iptal') {
      leftOut.push({ rowNo, message: 'İptal edilen faturalar başlığının altında; listeye alınmadı.' });
      iptaller.push({ rowNo, ...reading.invoice, matrahMinor: null, kdvMinor: null, toplamMinor: 0 });
      continue;
    }
    const { belgeNo, ettn, toplamMinor } = reading.invoice;
    const isNumbered = (belgeNo && !namesTotal(belgeNo)) || ettn;
    const isCarried = !isNumbered && row.some((cell) => CARRIED.test(normalizeImportText(cell)));
    if (isCarried || isTotal(isNumbered ? [] : row, toplamMinor)) {
      leftOut.push({ rowNo, message: 'Toplam ya da devir satırı; listeye alınmadı.' });
      continue;
    }
    const invoice =
      discount < 0
        ? reading.invoice
        : withoutDiscount(reading.invoice, row[mapping.matrah ?? -1], row[discount]);
    const isReturned = section === 'iade' || isReturn(invoice, row[returned]);
    const counted = { rowNo, ...(isReturned ? asReturn(invoice) : invoice) };
    satirlar.push(counted);
    if (!isOfSameDay && dated) dated.invoice = counted;
    else if (dated?.invoice) ofSameDay.set(dated.invoice, [...(ofSameDay.get(dated.invoice) ?? []), counted]);
    if (isOfSameDay) remarks.push({ rowNo, message: 'Tarihi boş; üstündeki tarihle sayıldı.' });
    remarks.push(...reading.remarks.map((message) => ({ rowNo, message })));
    if (reading.baseAsTotal) withoutVat++;
    if (reading.mayBeVoid && !isReturned) takenBack.push(reading.mayBeVoid);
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
  const leaveOut = (rowsOfOthers: ReadonlySet<FaturaSatiri>, message: string) => {
    if (!rowsOfOthers.size) return;
    satirlar = satirlar.filter((invoice) => !rowsOfOthers.has(invoice));
    const left = new Set(Array.from(rowsOfOthers, ({ rowNo }) => rowNo));
    remarks = remarks.filter(({ rowNo }) => !left.has(rowNo));
    leftOut.push(...Array.from(left, (rowNo) => ({ rowNo, message })));
  };
  leaveOut(itemsOfSameDay(ofSameDay), 'Üstündeki faturanın kalemi; listeye alınmadı.');
  const continued = continuedRows(satirlar, undated, ({ rowNo }) => hasText(rows[rowNo - 1] ?? []));
  if (continued.length) {
    isRepeated = true;
    const counted = new Set(continued.map(({ rowNo }) => rowNo));
    satirlar = [...satirlar, ...continued].sort((a, b) => a.rowNo - b.rowNo);
    leftOut = leftOut.filter(({ rowNo }) => !counted.has(rowNo));
    remarks.push(
      ...continued.map(({ rowNo }) => ({
        rowNo,
        message: 'Tarihi ve numarası boş; üstündeki faturanın devamı sayıldı.',
      })),
    );
  }
  await pause?.();
  // With the newest first a sum stands above what it adds up.
  for (const ordered of [satirlar, satirlar.toReversed()])
    leaveOut(sumsBetween(ordered), 'Toplam ya da devir satırı; listeye alınmadı.');
  await pause?.();
  if (isRepeated) leaveOut(itemsBelow(satirlar), 'Üstündeki faturanın kalemi; listeye alınmadı.');
  if (isRepeated) withOwnTotals(satirlar);
  const { further, isProven } = rowsOfWhole(isRepeated ? satirlar : [], rows);
  if (isProven) leaveOut(further, 'Faturanın tutarı üstteki satırında sayıldı; listeye alınmadı.');
  await pause?.();
  const odd = satirlar.filter((invoice) => !addsUp(invoice, rows[invoice.rowNo - 1] ?? [], mapping));
  const isMisread = odd.length * 2 > satirlar.length;
  if (!isMisread)
    remarks.push(
      ...odd.map(({ rowNo }) => ({ rowNo, message: 'Matrah ile KDV’nin toplamı, toplam tutara uymuyor.' })),
    );
  await pause?.();
  const unnumbered = satirlar.filter(({ belgeNo, ettn }) => !belgeNo && !ettn);
  if (unnumbered.length * 2 <= satirlar.length)
    remarks.push(
      ...unnumbered.map(({ rowNo }) => ({ rowNo, message: 'Fatura numarası boş; fatura sayıldı.' })),
    );
  const ofRepeated = `${formatInteger(further.size)} satır, numarası ve tutarı aynı olan başka bir satırla birlikte sayıldı. Tutar faturanın tamamıysa her faturanın tek satırda olduğu bir liste yükleyin.`;
  const doubts = [
    ...marked.doubts,
    ...(further.size && !isProven ? [ofRepeated] : []),
    ...(isMisread ? [oddSums(odd)] : []),
    ...(takenBack.length
      ? [
          `${formatInteger(takenBack.length)} faturanın satırında iade ya da iptal yazıyor (“${takenBack[0]}”); geçerli ve iade olmayan fatura sayıldı.`,
        ]
      : []),
    ...(endsWithSum(satirlar)
      ? [
          `${formatInteger(satirlar.at(-1)?.rowNo ?? 0)}. satırın tutarı üstündekilerin toplamına eşit; o da fatura sayıldı. Toplam satırıysa silip yeniden yükleyin.`,
        ]
      : []),
  ];
  for (const ask of [
    () => baseDoubt(satirlar, rows[headerRow] ?? [], mapping),
    () => accountSidesDoubt(satirlar, rows, headerRow, mapping),
    () => signDoubt(satirlar, rows, mapping),
    () => quantityDoubt(satirlar, rows, headerRow, mapping),
    () => otherTableDoubt(rows, headerRow, mapping),
    () => failedDoubt(satirlar, rows),
    () => returnedDoubt(satirlar, rows, headerRow),
    () => otherPapersDoubt(satirlar, rows, headerRow, mapping),
    () => restOfVatDoubt(satirlar, rows[headerRow] ?? [], mapping),
    () => unitDoubt(rows, headerRow, mapping),
    () => vatDoubt(rows, headerRow, mapping),
    () => sidesDoubt(rows, headerRow, mapping),
    () => totalDoubts(rows, headerRow, totalledColumns(satirlar, mapping)),
  ]) {
    await pause?.();
    doubts.push(...ask());
  }
  const message = `${formatInteger(withoutVat)} satırda toplam ve KDV yok; toplam olarak matrah alındı.`;
  // Where all bear words of their own, these are the list's for valid ones.
  const ofStatus = `Durumu ${Array.from(unclear, (state) => `“${state}”`).join(', ')} olan faturalar geçerli sayıldı.`;
  const all = [
    ...(withoutVat ? [{ rowNo: 0, message }] : []),
    ...(mapping.toplam === null && mapping.kdv !== null && satirlar.length
      ? [{ rowNo: 0, message: 'Dosyada toplam sütunu yok; toplam olarak matrah ile KDV’nin toplamı alındı.' }]
      : []),
    ...(unclear.size && withStatus ? [{ rowNo: 0, message: ofStatus }] : []),
    ...leftOut,
    ...notes.map((note) => ({ rowNo: 0, message: note })),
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

const IDENTITY = [
  'tarih',
  'belgeNo',
  'ettn',
  'karsiVkn',
  'karsiUnvan',
  'tip',
  'senaryo',
  'paraBirimi',
  'kur',
] as const;

const hasText = (row: Row) => row.some((cell) => /\p{L}{2}/u.test(cellText(cell)) && !readNumber(cell).value);

/** Its day may stand only once, above all that were issued on it. */
const isInvoiceOfItsOwn = (row: Row, { belgeNo, ettn, karsiUnvan, karsiVkn }: MutabakatEslemesi): boolean =>
  [belgeNo, ettn].some((column) => /\d/.test(cellText(row[column ?? -1]))) &&
  [karsiUnvan, karsiVkn].some((column) => /\p{L}{2}|\d{9}/u.test(cellText(row[column ?? -1]))) &&
  !row.some((cell) => namesTotal(cell) || CARRIED.test(normalizeImportText(cell)));

/** A row of amounts with the day and number of the invoice above it; none where it has its own or names a sum. */
function belowInvoice(row: Row, above: Row, mapping: MutabakatEslemesi): Row | null {
  const isBlank = (key: (typeof IDENTITY)[number]) => !cellText(row[mapping[key] ?? -1]);
  const isSum = row.some((cell) => namesTotal(cell) || CARRIED.test(normalizeImportText(cell)));
  // "Geçen yıl aynı ay"
  const isOfOther = (['karsiUnvan', 'karsiVkn'] as const).some(
    (key) => !isBlank(key) && cellText(row[mapping[key] ?? -1]) !== cellText(above[mapping[key] ?? -1]),
  );
  if (isOfOther || !isBlank('tarih') || !isBlank('belgeNo') || !isBlank('ettn') || isSum) return null;
  const filled = Array.from(row);
  for (const key of IDENTITY) {
    const column = mapping[key];
    if (column !== null && isBlank(key)) filled[column] = above[column];
  }
  return filled;
}

/** A part of the base stands in another column then, or the VAT isn't this. */
const isOvertaxed = ({ matrahMinor, kdvMinor }: Omit<FaturaSatiri, 'rowNo'>): boolean =>
  matrahMinor !== null &&
  kdvMinor !== null &&
  Math.abs(kdvMinor) > Math.abs(matrahMinor) * HIGHEST_VAT + TOLERATED_MINOR;

const COMPARED_ROWS = 200;

/** "TL Karşılığı" beside amounts in several currencies and no rate: those of invoices in lira are the same there. */
function totalInLira(
  rows: readonly Row[],
  headerRow: number,
  { paraBirimi, kur, toplam, matrah }: MutabakatEslemesi,
): number | null {
  const total = toplam ?? matrah;
  if (paraBirimi === null || kur !== null || total === null) return null;
  const numberIn = (row: Row, column: number) => readNumber(row[column]).value?.toNumber() ?? 0;
  const compared = rows
    .slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS)
    .filter((row) => numberIn(row, total) && cellText(row[paraBirimi]));
  const column = (rows[headerRow] ?? []).findIndex((heading, at) => {
    if (at === total || !/\b(tl|try|upb|yerel|ulusal)\b/.test(normalizeImportText(heading))) return false;
    const isSame = (row: Row) => Math.abs(numberIn(row, at) - numberIn(row, total)) < 0.01;
    return (
      compared.length > 0 &&
      compared.every((row) => numberIn(row, at) !== 0 && isSame(row) === isLira(row[paraBirimi]))
    );
  });
  return column < 0 ? null : column;
}

/** "KDV" may hold the rate: then it is a legal one in every row, and no VAT of the amounts beside it. */
function areRates(
  rows: readonly Row[],
  headerRow: number,
  { matrah, kdv, toplam }: MutabakatEslemesi,
): boolean {
  if (kdv === null) return false;
  if (isVatRate(rows[headerRow]?.[kdv])) return true;
  const below = rows
    .slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS)
    .filter((row) => vatRateOf(row[kdv]) && !row.some(namesTotal));
  const taxed = below.flatMap((row) => {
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
  // "Komisyon": 100 beside "KDV": 20
  const isOfColumn = (rows[headerRow] ?? []).some(
    (_, column) =>
      ![kdv, matrah, toplam].includes(column) &&
      matrah === null &&
      below.length > 0 &&
      below.every((row) => {
        const [vat, base] = [kdv, column].map((at) =>
          Math.round((readNumber(row[at]).value?.toNumber() ?? 0) * 100),
        );
        return vat && base && isVatOf(vat, base, 0);
      }),
  );
  if (isOfColumn) return false;
  // Of 100 lira it is both.
  const isOfHundred = ({ base }: (typeof taxed)[number]) => base === 100;
  return taxed.every((row) => VAT_RATES.includes(row.vat) && isRate(row)) && !taxed.every(isOfHundred);
}

/** What is called the base may be one of its parts, and what is called the total may hold another amount. */
function baseDoubt(
  invoices: readonly FaturaSatiri[],
  headings: Row,
  { matrah, kdv, toplam }: MutabakatEslemesi,
): string[] {
  if (matrah === null) return [];
  const name = cellText(headings[matrah]);
  const taxed = invoices.filter(({ kdvMinor }) => kdvMinor);
  if (kdv !== null)
    return taxed.length && taxed.every(isOvertaxed)
      ? [
          `“${name}” sütunu matrah olarak okundu, ama KDV bu tutarların %20’sinden fazla. Matrah başka bir sütunda olabilir.`,
        ]
      : [];
  // Of a farmer's receipt taxes are withheld.
  const isPaid = /oden|gecen|tahsil|\bnet\b/.test(normalizeImportText(headings[toplam ?? -1]));
  const isOdd = ({ matrahMinor, toplamMinor }: FaturaSatiri) => {
    const [base, total] = [Math.abs(matrahMinor ?? toplamMinor), Math.abs(toplamMinor)];
    return (total < base - TOLERATED_MINOR && !isPaid) || total > base * (1 + HIGHEST_VAT) + TOLERATED_MINOR;
  };
  return toplam !== null && invoices.filter(isOdd).length * 2 > invoices.length
    ? [
        `“${name}” matrah, “${cellText(headings[toplam])}” toplam olarak okundu, ama aralarındaki fark KDV olamaz. Sütunlardan biri başka bir tutarı gösteriyor olabilir.`,
      ]
    : [];
}

/** An account's statement has its invoices on one side, or returns on the other: "Borç Tutarı", "Alacak Tutarı". */
function accountSidesDoubt(
  invoices: readonly FaturaSatiri[],
  rows: readonly Row[],
  headerRow: number,
  { toplam }: MutabakatEslemesi,
): string[] {
  const headings = rows[headerRow] ?? [];
  const isSide = (heading: Cell) => /\b(borc|alacak)\b/.test(normalizeImportText(heading));
  const other = headings.findIndex((heading, column) => column !== toplam && isSide(heading));
  if (other < 0 || toplam === null || !isSide(headings[toplam])) return [];
  const count = invoices.filter(
    ({ toplamMinor, rowNo }) => !toplamMinor && readNumber(rows[rowNo - 1]?.[other]).value?.toNumber(),
  ).length;
  return count
    ? [
        `“${cellText(headings[toplam])}” sütunu okundu, ama ${formatInteger(count)} faturanın tutarı “${cellText(headings[other])}” sütununda.`,
      ]
    : [];
}

/** Some programs write what is sold as less than nothing, like the account that holds it. */
function signDoubt(
  invoices: readonly FaturaSatiri[],
  rows: readonly Row[],
  { tip, tarih }: MutabakatEslemesi,
): string[] {
  const areAll =
    invoices.length > 1 &&
    invoices.every(
      ({ iade, rowNo }) => iade && !/iade/.test(normalizeImportText(rows[rowNo - 1]?.[tip ?? -1])),
    );
  return areAll && !rows.some((row) => sectionOf(row, tarih) === 'iade')
    ? [
        'Bütün tutarlar eksi; hepsi iade faturası sayıldı. İade değillerse tutarları eksi işareti olmadan yükleyin.',
      ]
    : [];
}

/** "İade Tutarı", but not "İade Adedi" or "KDV İadesi" */
const MAY_BE_RETURNED =
  /^(?!.*\b(kdv|vergi|konu|adet|adedi|miktar\w*|sayi\w*|oran\w*|no|tarih\w*)\b).*\biade/;

/** Goods of an invoice may have come back in part: nothing tells whether an invoice of their own is in the list, too. */
function returnedDoubt(invoices: readonly FaturaSatiri[], rows: readonly Row[], headerRow: number): string[] {
  return (rows[headerRow] ?? []).flatMap((heading, column) => {
    if (!MAY_BE_RETURNED.test(normalizeImportText(heading))) return [];
    const parts = invoices.filter((invoice) => {
      const cell = rows[invoice.rowNo - 1]?.[column];
      return !invoice.iade && (readNumber(cell).value?.abs().gt(1) ?? false);
    });
    return parts.length
      ? `“${cellText(heading)}” sütunundaki tutarlar (${formatInteger(parts.length)} fatura) faturalardan düşülmedi. İadelerin kendi faturaları listede yoksa onları ekleyip yeniden yükleyin.`
      : [];
  });
}

/** Papers that are, or may be, what an invoice list is to hold. */
const INVOICE_PAPER =
  /fatura|arsiv|satis|alis|alim|iade|makbuz|pusula|smm|hizmet|hasilat|rapor|bilet|police|^((yazar ?kasa|perakende|okc|akaryakit|yakit|gider|masraf|harcama) )?fisi?$/;

/** A list of all that moved an account has payments among its invoices: as its types say, or by amounts that no VAT is in. */
function otherPapersDoubt(
  invoices: readonly FaturaSatiri[],
  rows: readonly Row[],
  headerRow: number,
  mapping: MutabakatEslemesi,
): string[] {
  const used = [mapping.karsiUnvan, mapping.belgeNo, mapping.senaryo, mapping.durum];
  for (const [column, heading] of (rows[headerRow] ?? []).entries()) {
    if (used.includes(column) || !(column === mapping.tip || OF_TYPE.test(normalizeImportText(heading))))
      continue;
    const types = new Map<string, string>();
    for (const { rowNo } of invoices) {
      const cell = rows[rowNo - 1]?.[column];
      if (/\p{L}{3}/u.test(cellText(cell))) types.set(normalizeImportText(cell), cellText(cell));
    }
    const others = [...types].flatMap(([type, written]) => (INVOICE_PAPER.test(type) ? [] : [written]));
    if (others.length && [...types.keys()].some((type) => /\bfatura/.test(type)))
      return [
        `“${cellText(heading)}” sütununda ${others
          .slice(0, 3)
          .map((type) => `“${type}”`)
          .join(', ')} yazan satırlar da fatura sayıldı. Fatura değillerse onları silip yeniden yükleyin.`,
      ];
  }
  if (mapping.matrah === null || mapping.kdv === null) return [];
  const bare = invoices.filter(
    ({ matrahMinor, kdvMinor, toplamMinor }) => matrahMinor === null && kdvMinor === null && toplamMinor,
  );
  return bare.length && bare.length < invoices.length
    ? [
        `${formatInteger(bare.length)} satırda matrah ve KDV boş, yalnız toplam var (ilki ${formatInteger(bare[0]?.rowNo ?? 0)}. satır); onlar da fatura sayıldı. Ödeme ya da başka bir hareketse silip yeniden yükleyin.`,
      ]
    : [];
}

/** Spares the cells of a long list from being folded. */
const MAYBE_FAILED = /hata|ba[sş]ar[ıi]s[ıi]z/i;

/** What never reached its buyer is no invoice: it is sent again, mostly under another number. */
function failedDoubt(invoices: readonly FaturaSatiri[], rows: readonly Row[]): string[] {
  const said = invoices.flatMap(
    ({ rowNo }) =>
      rows[rowNo - 1]?.find(
        (cell) => typeof cell === 'string' && MAYBE_FAILED.test(cell) && hasFailed(cell),
      ) ?? [],
  );
  return said.length
    ? [
        `${formatInteger(said.length)} faturanın satırında “${cellText(said[0])}” yazıyor; gönderilmemiş olabilir, geçerli sayıldı.`,
      ]
    : [];
}

/** 2 % of the base is no VAT, but what is left of 20 % where nine tenths were withheld. */
function restOfVatDoubt(
  invoices: readonly FaturaSatiri[],
  headings: Row,
  { kdv }: MutabakatEslemesi,
): string[] {
  const taxed = invoices.filter(({ matrahMinor, kdvMinor }) => matrahMinor && kdvMinor);
  const isRest = ({ matrahMinor, kdvMinor, tarih }: FaturaSatiri) => {
    const [base, vat] = [Math.abs(matrahMinor ?? 0), Math.abs(kdvMinor ?? 0)];
    const isOf = (rate: number) => Math.abs((base * rate) / 100 - vat) <= 2;
    return LEFT.some((rate) => rate < 10 && isOf(rate)) && !vatRatesOn(tarih).some(isOf);
  };
  return kdv !== null && taxed.filter(isRest).length * 2 > taxed.length
    ? [
        `“${cellText(headings[kdv])}” KDV’nin tamamı olarak okundu, ama tutarları hiçbir KDV oranına uymuyor. Tevkif edilen kısım başka bir sütundaysa KDV’nin tamamını içeren bir liste yükleyin.`,
      ]
    : [];
}

const QUANTITY = /\b(miktar|adet|stok)/;

/** Goods that come back may be told by the sign of their quantity alone: "-5" beside an amount as of any sale. */
function quantityDoubt(
  invoices: readonly FaturaSatiri[],
  rows: readonly Row[],
  headerRow: number,
  mapping: MutabakatEslemesi,
): string[] {
  const used = Object.values(mapping);
  const column = (rows[headerRow] ?? []).findIndex(
    (heading, at) => !used.includes(at) && QUANTITY.test(normalizeImportText(heading)),
  );
  if (column < 0) return [];
  const quantityOf = ({ rowNo }: FaturaSatiri) =>
    readNumber(rows[rowNo - 1]?.[column]).value?.toNumber() ?? 0;
  const plain = invoices.filter(({ iade }) => !iade).map(quantityOf);
  const [less, more] = [plain.some((quantity) => quantity < 0), plain.some((quantity) => quantity > 0)];
  return less && more
    ? [
        `“${cellText(rows[headerRow]?.[column])}” sütununda bazı miktarlar eksi, bazıları artı, ama tutarları hep aynı yönde; iade olanlar da satış ya da alış sayılmış olabilir.`,
      ]
    : [];
}

/** Below its invoices a list may have another table, such as that of its payments. */
function otherTableDoubt(rows: readonly Row[], headerRow: number, mapping: MutabakatEslemesi): string[] {
  const headings = (rows[headerRow] ?? []).map(normalizeImportText);
  const isHeadings = (row: Row) =>
    /^\D*\p{L}\D*$/u.test(cellText(row[mapping.tarih ?? -1])) &&
    row.filter(cellText).length > 2 &&
    !row.some((cell) => readNumber(cell).value || namesTotal(cell));
  const isOther = (row: Row) =>
    row.filter((cell, at) => cellText(cell) && normalizeImportText(cell) !== headings[at]).length * 2 >
    row.filter(cellText).length;
  const at = rows.findIndex((row, index) => index > headerRow && isHeadings(row) && isOther(row));
  return at < 0 || !rows.slice(at + 1).some((row) => dayOf(row[mapping.tarih ?? -1]))
    ? []
    : [
        `${formatInteger(at + 1)}. satırda başka başlıklarla yeni bir tablo başlıyor; altındaki satırlar da fatura sayıldı. Fatura değillerse onları silip yeniden yükleyin.`,
      ];
}

/** Of what is to be matched with books in lira and kuruş. */
function unitDoubt(rows: readonly Row[], headerRow: number, mapping: MutabakatEslemesi): string[] {
  const name = cellText(rows[headerRow]?.[mapping.toplam ?? mapping.matrah ?? -1]);
  const heading = normalizeImportText(name);
  if (/\b(kalan|acik|bakiye(si)?)\b/.test(heading))
    return [`“${name}” faturaların ödenmemiş kısmı olabilir; fatura tutarı olarak okundu.`];
  const currency =
    mapping.paraBirimi === null && !/\btl\b/.test(heading)
      ? currencyOfTitle(rows.filter((row, at) => at < headerRow || onlyText(row, mapping.tarih)))
      : null;
  if (currency)
    return [
      `Başlıkta ${currency} yazıyor, tutarlar ise TL olarak okundu. TL değillerse TL tutarlarını içeren listeyi yükleyin.`,
    ];
  const unit = /\bkurus\b/.test(heading) ? 'kuruş' : statedUnit(rows.slice(0, headerRow + 1));
  return unit
    ? [
        `Dosyada tutarların ${unit === 'kuruş' ? unit : `${unit} TL`} olduğu yazıyor, liste ise TL olarak okundu.`,
      ]
    : [];
}

/** Whether an amount without a base beside it is with or without its VAT, its heading may leave open. */
function vatDoubt(rows: readonly Row[], headerRow: number, mapping: MutabakatEslemesi): string[] {
  const { tarih, matrah, kdv, toplam } = mapping;
  const headings = (rows[headerRow] ?? []).map(normalizeImportText);
  const told = headings.findIndex((words, column) => {
    const asks = /\bkdv\b.*\b(dahil|haric)/.exec(words)?.[1];
    return rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS).some((row) => {
      const cell = normalizeImportText(row[column]);
      return /^(kdv )?haric$/.test(cell) || (asks && answerIn(row[column]) === (asks === 'haric'));
    });
  });
  if (told >= 0 && (matrah === null || toplam === null))
    return [
      `“${cellText(rows[headerRow]?.[told])}” sütununa göre bazı tutarlar KDV hariç; hepsi aynı türden okundu. KDV dahil ve hariç tutarları ayrı sütunlarda olan bir liste yükleyin.`,
    ];
  const heading = headings[toplam ?? -1] ?? '';
  if (matrah === null && kdv !== null && toplam !== null) {
    const taxed = rows.slice(headerRow + 1, headerRow + 1 + COMPARED_ROWS).flatMap((row) => {
      const [vat = 0, total = 0] = [kdv, toplam].map((column) =>
        Math.round((readNumber(row[column]).value?.abs().toNumber() ?? 0) * 100),
      );
      return vat && total && cellText(row[tarih ?? -1]) ? [{ vat, total }] : [];
    });
    const name = cellText(rows[headerRow]?.[toplam]);
    const isOver = ({ vat, total }: (typeof taxed)[number]) =>
      vat > (total - vat) * HIGHEST_VAT + TOLERATED_MINOR;
    const [ofTotal, ofRest] = [
      taxed.filter(({ vat, total }) => isVatOf(vat, total)),
      taxed.filter(({ vat, total }) => isVatOf(vat, total - vat)),
    ];
    if (ofTotal.length * 2 > taxed.length && ofRest.length < ofTotal.length)
      return [
        `“${name}” sütunu toplam tutar olarak okundu, ama yanındaki KDV bu tutarların üstüne hesaplanmış. Tutarlar KDV hariçse sütunu Matrah olarak seçin.`,
      ];
    return taxed.length && taxed.every(isOver)
      ? [
          `“${name}” sütunu toplam tutar olarak okundu, ama KDV bu tutarlara göre çok yüksek. Başka bir sütun toplam olabilir.`,
        ]
      : [];
  }
  const isOpen = matrah === null && kdv === null && !/dahil|genel|oden|toplam|fatura/.test(heading);
  return isOpen && headings.some((words) => /\bkdv\b.*(oran|%)|%.*\bkdv\b/.test(words))
    ? [
        `“${cellText(rows[headerRow]?.[toplam ?? -1])}” KDV dahil tutar olarak okundu. Yanında yalnız KDV oranı var; tutarlar KDV hariçse bu sütunu Matrah, oranı KDV tutarı olarak seçin.`,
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
  const sections = rows.map((row) => normalizeImportText(onlyText(row, mapping.tarih)));
  if (
    sections.some((text) => /^(satis|giden|kesilen|gelir)(l[ae]r)?( fatura\w*)?$/.test(text)) &&
    sections.some((text) => /^(alis|gelen|alinan|gider|masraf)(l[ae]r)?( fatura\w*)?$/.test(text))
  )
    return [
      'Listede hem satış hem alış faturaları ayrı başlıklar altında; hepsi aynı yönde sayıldı. Yalnız birini içeren bir liste yükleyin.',
    ];
  const headings = (rows[headerRow] ?? []).map(normalizeImportText);
  if (
    ['satis', 'alis'].every((side) =>
      headings.some((text) => new RegExp(`^${side}\\w* .*(matrah|kdv)`).test(text)),
    )
  )
    return [
      'Listede satış ve alış faturaları yan yana sütunlarda; yalnız bir taraf okundu. Yalnız birini içeren bir liste yükleyin.',
    ];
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

/** "Önceki aydan devir" */
const CARRIED = /^(\w+ ){0,2}(devir|devreden|nakil|nakli yekun)( (toplam|tutar|bakiye))?$/;

/** "İade Tutarı" */
const RETURNED = /\biade\b.*\b(tutar|toplam|matrah|bedel)/;

/** Goods sent back may have their amount in a column of their own, beside the sales. */
function isReturn({ matrahMinor, kdvMinor, toplamMinor }: Omit<FaturaSatiri, 'rowNo'>, cell: Cell): boolean {
  const minor = Math.round((readNumber(cell).value?.abs().toNumber() ?? 0) * 100);
  return minor !== 0 && [matrahMinor, toplamMinor, toplamMinor - (kdvMinor ?? 0)].includes(minor);
}

function asReturn<Invoice extends Omit<FaturaSatiri, 'rowNo'>>(invoice: Invoice): Invoice {
  if (invoice.iade) return invoice;
  const { matrahMinor, kdvMinor, toplamMinor } = invoice;
  const negated = (amount: number | null) => amount && -amount;
  return {
    ...invoice,
    matrahMinor: negated(matrahMinor),
    kdvMinor: negated(kdvMinor),
    toplamMinor: -toplamMinor,
    iade: true,
  };
}

/** What stands in a row without a day as its only words, beside its number and sums. */
function onlyText(row: Row, day: number | null): string {
  if (dayOf(row[day ?? -1])) return '';
  let only = '';
  for (const cell of row) {
    const text = cellText(cell);
    if (!text || typeof cell === 'number' || (/^[\d(-]/.test(text) && readNumber(cell).value)) continue;
    if (only) return '';
    only = text;
  }
  return only;
}

type Section = 'iade' | 'iptal' | 'fatura';
/** Of folded texts that stand alone in their row, above those whom they concern: "2) Satış İadeleri", "İptal Faturalar (3)" */
const SECTIONS: readonly (readonly [Section, RegExp])[] = [
  ['iade', /\biade(si|ler|leri)?\b/],
  ['iptal', /\biptal(ler|leri)?\b/],
  ['fatura', /\bfatura|^(e )?(satis|alis|arsiv|gelir|gider)(l[ae]r)?$/],
];
/** Nor "İadeler ve iptaller hariç" or a sentence below the list. */
const NO_SECTION =
  /\b(haric|dahil\w*|yok\w*|degil\w*|sartlari|kosul\w*|hakki|suresi|toplam\w*|tutar\w*|adedi|sayisi|vergi|kdv|ve)\b/;
const MOST_WORDS = 6;

function sectionOf(row: Row, day: number | null): Section | null {
  const text = normalizeImportText(onlyText(row, day));
  if (!text) return null;
  const section = SECTIONS.find(([, words]) => words.test(text))?.[0] ?? null;
  const isTitle = section === 'fatura' || (!NO_SECTION.test(text) && text.split(' ').length <= MOST_WORDS);
  return isTitle ? section : null;
}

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
