/*
 * Gathers a period's invoices for kdv-iade in one shape, from stored e-invoices and from the rows
 * of active lists. faturalariTopla first indexes the lists' cancelled rows, then takes the
 * e-invoices not found among them, and last adds list rows, once their VAT rates are joined and
 * those known from an earlier month are dropped. listedExportsBefore reads the lists' exports of
 * the months before in a similar way. The work is done in generators that yield along the way, so
 * callers must run them with yield* or step through them.
 */
import type { InvoiceDirection, UblSatir } from '#shared/beyanname/efatura/invoice.ts';
import { isLira } from '#shared/beyanname/efatura/lira.ts';
import {
  type InvoiceIdentity,
  InvoiceIndex,
  isUnique,
  numaraKatla,
} from '#shared/beyanname/efatura/merge.ts';
import type { DonemAraligi, IadeFaturasi } from '#shared/beyanname/kdv-iade/pool.ts';
import {
  type FaturaSatiri,
  faturaTuruOf,
  odenenKdv,
  withheldVat,
} from '#shared/beyanname/mutabakat/invoice-list.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { addMonthsIso } from '#shared/dates/add-months.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import type { Db } from '../../db/connection.ts';
import { type EinvoiceRow, einvoiceHeadPages, einvoicePages } from '../../db/stores/beyanname/einvoices.ts';
import {
  cancelledRows,
  listReconciliationFiles,
  listRowsNumbered,
  type ReconciliationFileHead,
} from '../../db/stores/beyanname/reconciliation-files.ts';
import { counterpartyOf, detailsOf } from '../efatura/stored.ts';
import { listsInUse } from '../mutabakat/lists-in-use.ts';

/**
 * Two kinds lead to the sales side, so their lists are later grouped and read together. A kind
 * that is absent here is not counted.
 */
const EXCEL_YONLERI: Readonly<Partial<Record<string, InvoiceDirection>>> = {
  efatura_alis: 'alis',
  efatura_satis: 'satis',
  earsiv_satis: 'satis',
};
const NAMED_GOODS = 3;
const LONGEST_GOODS = 150;

function malHizmetOf(lines: readonly UblSatir[]): string | null {
  // Names are trimmed before the Set compares them, so repeats and blanks don't use up the three
  // places.
  const text = [...new Set(lines.map(({ ad }) => ad?.trim()).filter(Boolean))]
    .slice(0, NAMED_GOODS)
    .join('; ');
  // The dots count towards the limit: a text of 160 characters keeps 147 and ends up at 150. A
  // text without names becomes null.
  return text.length > LONGEST_GOODS ? `${text.slice(0, LONGEST_GOODS - 3)}...` : text || null;
}

/**
 * Amounts stay in the invoice's own currency with its rate beside them, unlike list rows, which
 * are in lira. cikisGunu starts as null and is filled by withExportDays for exports whose booking
 * is found.
 */
export function xmlFaturasi(row: EinvoiceRow): IadeFaturasi {
  const { satirlar, kdvKirilimi } = detailsOf(row);
  // Needed before the result is built, since the VAT of a purchase depends on satisTuru through
  // odenenKdv.
  const { satisTuru } = faturaTuruOf({
    type: row.invoiceType,
    profile: row.profileId,
    vatMinor: row.vatMinor,
    isForeign: !isLira(row.currency),
  });
  return {
    kaynak: 'xml',
    yon: row.direction,
    ettn: row.ettn,
    belgeNo: row.invoiceNo,
    tarih: row.issueDate,
    ...counterpartyOf(row),
    iade: row.isReturn,
    paraBirimi: row.currency,
    kur: row.exchangeRate,
    profil: row.profileId,
    tip: row.invoiceType,
    matrahMinor: row.baseMinor,
    satisTuru,
    cikisGunu: null,
    kdvMinor: row.direction === 'alis' ? odenenKdv(row.vatMinor, satisTuru) : row.vatMinor,
    tevkifatMinor: row.withholdingMinor,
    malHizmet: malHizmetOf(satirlar),
    kirilimlar: kdvKirilimi,
    dogrulanmali: row.needsReview,
  };
}

/**
 * List amounts are taken as lira, hence the rate of 1. A row without a number is named by its
 * place, such as "Satır 7 (numarasız)". The withheld VAT is worked out for returns alone and is
 * null for other rows.
 */
const excelFaturasi = (
  { rowNo, belgeNo, toplamMinor, matrahDisi: _exempt, satisTuru = null, ...row }: FaturaSatiri,
  yon: InvoiceDirection,
): IadeFaturasi => ({
  ...row,
  satisTuru,
  cikisGunu: null,
  kdvMinor: yon === 'alis' ? odenenKdv(row.kdvMinor, satisTuru) : row.kdvMinor,
  kaynak: 'excel',
  yon,
  belgeNo: belgeNo ?? `Satır ${rowNo} (numarasız)`,
  paraBirimi: 'TRY',
  kur: '1',
  profil: null,
  tip: null,
  tevkifatMinor: row.iade ? withheldVat({ ...row, toplamMinor }) : null,
  malHizmet: null,
  kirilimlar: [],
  dogrulanmali: false,
});

/**
 * One unknown part makes the sum unknown, so a partial amount never passes for the whole.
 */
const plus = (a: number | null, b: number | null) => (a === null || b === null ? null : a + b);

/**
 * A null is written out as "null", so an unknown amount differs from zero.
 */
const amountsOf = ({ matrahMinor, kdvMinor }: FaturaSatiri) => `${matrahMinor}|${kdvMinor}`;

/**
 * A list may give an invoice one row for each VAT rate, which its first takes up; a row that repeats another's amounts is
 * no such part.
 */
function* withRatesJoined(rows: readonly FaturaSatiri[]): Steps<FaturaSatiri[]> {
  const index = new InvoiceIndex<FaturaSatiri>();
  const partsOf = new Map<FaturaSatiri, Set<string>>();
  const invoices: FaturaSatiri[] = [];
  yield* forEachInSteps(rows, (row) => {
    const known = index.find(row);
    // The set starts with the first row's own amounts, taken before any part is added to them.
    // Take rows of one invoice with 10000|1000, 5000|1000 and 5000|1000: the second joins and
    // makes 15000|2000, while the third repeats a known part and stands as an invoice of its own.
    const parts = known && (partsOf.get(known) ?? new Set([amountsOf(known)]));
    if (!known || !parts || parts.has(amountsOf(row))) {
      index.add(row);
      invoices.push(row);
      return;
    }
    partsOf.set(known, parts.add(amountsOf(row)));
    // Changes the first row in place, which is also the object in invoices, so callers must not
    // count on their input rows staying as they were.
    known.matrahMinor = plus(known.matrahMinor, row.matrahMinor);
    known.kdvMinor = plus(known.kdvMinor, row.kdvMinor);
    known.toplamMinor += row.toplamMinor;
  });
  return invoices;
}

/** Later an invoice is hardly booked. */
const MONTHS_BEFORE = 12;

/** The e-invoices of the months before a period, which belong to their own month wherever a list has them. */
function* issuedBefore(db: Db, companyId: string, direction: InvoiceDirection, { baslangic }: DonemAraligi) {
  const index = new InvoiceIndex<InvoiceIdentity>();
  // Ends on the day before the period: one that starts on 1 March covers 1 March of the year
  // before to the last day of February.
  const days = { from: addMonthsIso(baslangic, -MONTHS_BEFORE), to: addDays(baslangic, -1) };
  for (const page of einvoiceHeadPages(db, { companyId, direction, ...days })) {
    for (const row of page)
      index.add({ ettn: row.ettn, belgeNo: row.invoiceNo, tarih: row.issueDate, ...counterpartyOf(row) });
    yield;
  }
  return index;
}

/** Those of the rows' numbers that some list has on an earlier day: the later one is that of the booking. */
function* listedBefore(
  db: Db,
  lists: readonly ReconciliationFileHead[],
  rows: readonly FaturaSatiri[],
  baslangic: string,
) {
  const index = new InvoiceIndex<InvoiceIdentity>();
  // Rows without a number, or with one that isUnique refuses, are not looked up in earlier lists.
  const numbers = rows.flatMap(({ belgeNo }) => (belgeNo && isUnique(numaraKatla(belgeNo)) ? belgeNo : []));
  const from = addMonthsIso(baslangic, -MONTHS_BEFORE);
  for (const { id, periodStart, periodEnd } of numbers.length ? lists : []) {
    // Skips lists that lie wholly outside the months before. A missing start or end doesn't rule a
    // list out; its rows are still checked by their own day.
    if ((periodStart ?? '') >= baslangic || (periodEnd ?? baslangic) < from) continue;
    for (const row of listRowsNumbered(db, id, numbers))
      if (row.tarih >= from && row.tarih < baslangic) index.add(row);
    yield;
  }
  return index;
}

/** A list that was built from the e-invoices would bring back those that were archived since. */
const countedLists = (db: Db, companyId: string) =>
  listReconciliationFiles(db, { companyId, statuses: ['aktif'] }).flatMap((list) => {
    const yon = EXCEL_YONLERI[list.kind];
    return yon && list.format !== 'xml' ? { ...list, yon } : [];
  });

/**
 * Overlap is enough: a list from 20 February to 5 March touches March. A missing bound counts as
 * reaching the range.
 */
const touching = <List extends ReconciliationFileHead>(
  lists: readonly List[],
  { from, to }: { from: string; to: string },
) => lists.filter(({ periodStart, periodEnd }) => (periodStart ?? to) <= to && (periodEnd ?? from) >= from);

/** The lists' exports of the months before a period, in which their goods may have left. */
export function* listedExportsBefore(
  db: Db,
  companyId: string,
  { baslangic }: DonemAraligi,
): Steps<IadeFaturasi[]> {
  const [from, to] = [addMonthsIso(baslangic, -MONTHS_BEFORE), addDays(baslangic, -1)];
  const exports: IadeFaturasi[] = [];
  const lists = countedLists(db, companyId).filter(({ yon }) => yon === 'satis');
  // Rows are narrowed to exports before their rates are joined, so a row of another type adds
  // nothing to an export's amounts.
  for (const { left } of yield* listsInUse(db, touching(lists, { from, to }), { from, to })) {
    const rows = left.filter(({ satisTuru }) => satisTuru === 'ihracat');
    for (const row of yield* withRatesJoined(rows)) exports.push(excelFaturasi(row, 'satis'));
  }
  return exports;
}

/** The period's stored e-invoices and the rows of the portal's lists. */
export function* faturalariTopla(
  db: Db,
  companyId: string,
  { baslangic, bitis }: DonemAraligi,
): Steps<{ faturalar: IadeFaturasi[]; iptaller: number }> {
  const invoices: IadeFaturasi[] = [];
  const lists = Map.groupBy(countedLists(db, companyId), ({ yon }) => yon);
  const cancelled = new Map<InvoiceDirection, InvoiceIndex<FaturaSatiri>>();
  // Must be complete before the e-invoices are read, as they are checked against it. A side
  // without lists gets no index, and none of its e-invoices count as cancelled.
  for (const [yon, ofSide] of lists)
    cancelled.set(
      yon,
      yield* InvoiceIndex.of(
        touching(ofSide, { from: baslangic, to: bitis }).flatMap(({ id }) => cancelledRows(db, id)),
      ),
    );
  let iptaller = 0;
  for (const page of einvoicePages(db, { companyId, from: baslangic, to: bitis })) {
    // iptaller counts the e-invoices left out here, not the cancelled rows of the lists.
    for (const invoice of page.map(xmlFaturasi))
      if (cancelled.get(invoice.yon)?.find(invoice)) iptaller++;
      else invoices.push(invoice);
    yield;
  }
  for (const [yon, ofSide] of lists) {
    const rows: FaturaSatiri[] = [];
    const days = { from: baslangic, to: bitis };
    // Rates are joined within one list at a time, so rows of two lists are never summed into one
    // invoice.
    for (const { left } of yield* listsInUse(db, touching(ofSide, days), days))
      for (const row of yield* withRatesJoined(left)) rows.push(row);
    // Spares reading a year of earlier e-invoices for a side that adds no rows.
    if (!rows.length) continue;
    const issued = yield* issuedBefore(db, companyId, yon, { baslangic, bitis });
    // Gets all lists of the side, not just those that touch the period, because the earlier day
    // may stand in a list that ended before it.
    const listed = yield* listedBefore(db, ofSide, rows, baslangic);
    yield* forEachInSteps(rows, (row) => {
      if (!issued.find(row) && !listed.find(row)) invoices.push(excelFaturasi(row, yon));
    });
  }
  return { faturalar: invoices, iptaller };
}
