// What a list's own figures and words contradict or leave open of its invoices: its user is asked.

import { currencyOfTitle } from '../../kur/title-currency.ts';
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import { namesTotal, TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { otherDocuments } from '../../sheets/other-documents.ts';
import { answerIn, hasFailed } from '../../sheets/row-state.ts';
import { type Cell, cellText, type Row } from '../../sheets/sheet.ts';
import { statedUnit } from '../../sheets/stated-unit.ts';
import { isVatOf, ROUNDED_MINOR, vatRatesOn } from '../../sheets/vat-rates.ts';
import { formatInteger } from '../../text/display.ts';
import type { MutabakatEslemesi } from './columns.ts';
import type { FaturaSatiri } from './invoice-list.ts';
import { OF_TYPE } from './letter-marks.ts';
import { dayOf, HIGHEST_VAT } from './read-invoice.ts';
import { onlyText, sectionOf } from './sections.ts';
import { LEFT } from './whole-amounts.ts';

const COMPARED_ROWS = 200;

/** A part of the base stands in another column then, or the VAT isn't this. */
export const isOvertaxed = ({ matrahMinor, kdvMinor }: Omit<FaturaSatiri, 'rowNo'>): boolean =>
  matrahMinor !== null &&
  kdvMinor !== null &&
  Math.abs(kdvMinor) > Math.abs(matrahMinor) * HIGHEST_VAT + TOLERATED_MINOR;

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

/** Orders, cheques or customs declarations have a day and an amount, as invoices have. */
function otherNumbersDoubt(rows: readonly Row[], headerRow: number, mapping: MutabakatEslemesi): string[] {
  const { belgeNo, ettn, matrah, kdv } = mapping;
  const isInvoice = [belgeNo, ettn, matrah, kdv].some((column) => column !== null);
  const name = isInvoice ? undefined : otherDocuments(rows, headerRow, Object.values(mapping));
  return name
    ? [
        `Listede fatura numarası yok; satırları “${name}” ayırıyor. Fatura değil başka belgelerse (sipariş, çek, gümrük beyannamesi gibi) bu listeyi yüklemeyin.`,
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
export function mayBeRestOfVat(
  { matrahMinor, kdvMinor, tarih }: Pick<FaturaSatiri, 'matrahMinor' | 'kdvMinor' | 'tarih'>,
  below = HIGHEST_VAT * 100,
): boolean {
  const [base, vat] = [Math.abs(matrahMinor ?? 0), Math.abs(kdvMinor ?? 0)];
  const isOf = (rate: number) => Math.abs((base * rate) / 100 - vat) <= ROUNDED_MINOR;
  return vat > 0 && LEFT.some((rate) => rate < below && isOf(rate)) && !vatRatesOn(tarih).some(isOf);
}

function restOfVatDoubt(
  invoices: readonly FaturaSatiri[],
  headings: Row,
  { kdv }: MutabakatEslemesi,
): string[] {
  const taxed = invoices.filter(({ matrahMinor, kdvMinor }) => matrahMinor && kdvMinor);
  // Items of 10 and 20 % may make up the higher ones.
  const isRest = (invoice: FaturaSatiri) => mayBeRestOfVat(invoice, 10);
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
  const unit = /\bkurus\b|\bkr$/.test(heading) ? 'kuruş' : statedUnit(rows.slice(0, headerRow + 1));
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
  const isTitled = rows
    .slice(0, headerRow)
    .some((row) => row.some((cell) => /\bkdv ?(haric|siz)/.test(normalizeImportText(cell))));
  if (isTitled && matrah === null && kdv === null)
    return [
      `Listenin başlığında KDV hariç yazıyor, “${cellText(rows[headerRow]?.[toplam ?? -1])}” ise toplam tutar olarak okundu. Tutarlar KDV hariçse sütunu Matrah olarak seçin.`,
    ];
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

/** One for each question, so that others may have their turn between them. */
export const listDoubts = (
  invoices: readonly FaturaSatiri[],
  rows: readonly Row[],
  headerRow: number,
  mapping: MutabakatEslemesi,
): readonly (() => string[])[] => {
  const headings = rows[headerRow] ?? [];
  return [
    () => baseDoubt(invoices, headings, mapping),
    () => accountSidesDoubt(invoices, rows, headerRow, mapping),
    () => signDoubt(invoices, rows, mapping),
    () => quantityDoubt(invoices, rows, headerRow, mapping),
    () => otherTableDoubt(rows, headerRow, mapping),
    () => failedDoubt(invoices, rows),
    () => returnedDoubt(invoices, rows, headerRow),
    () => otherPapersDoubt(invoices, rows, headerRow, mapping),
    () => otherNumbersDoubt(rows, headerRow, mapping),
    () => restOfVatDoubt(invoices, headings, mapping),
    () => unitDoubt(rows, headerRow, mapping),
    () => vatDoubt(rows, headerRow, mapping),
    () => sidesDoubt(rows, headerRow, mapping),
  ];
};
