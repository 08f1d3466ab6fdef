/*
 * Decides which exported services count towards a company's deduction in a fiscal year, and how
 * much they take off. `decidedRows` is the core: it completes the transfer deadline, gathers the
 * other uses of the same invoice, and gives each active row a decision and its issues;
 * `deductionOf` then turns the decisions into figures. It expects rows of a single company and
 * year. The view and the list of awaited transfers judge rows on a given day, while the functions
 * that feed the year's earnings pass no day and so judge each row on its own deadline.
 */
import type { HizmetView } from '#shared/contracts/tesvik/ihracat/services.ts';
import type { Figure } from '#shared/money/figure.ts';
import { settledFigure } from '#shared/money/settled.ts';
import { DD_ISLEM_TURU_ADLARI } from '#shared/parametre/doviz/islem-turleri.ts';
import { companyTypeOn } from '#shared/sirket/companies/company-types.ts';
import { entriesOf } from '#shared/tesvik/girisim/issue.ts';
import { girisParamUsage } from '#shared/tesvik/girisim/parameters.ts';
import {
  awaitsTransfer,
  decideRow,
  invoiceIssues,
  serviceDeduction,
  serviceIssues,
} from '#shared/tesvik/ihracat/service.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import { lawDayOfNamedYear, namedFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import { extendedReturnDue } from '../../db/stores/takvim/return-due.ts';
import { listDdTransactionsOfCompany } from '../../db/stores/tesvik/doviz/transactions.ts';
import { listIhracServiceExports } from '../../db/stores/tesvik/ihracat/records.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { loadGirisParams, projectChoices, summaryOf } from '../girisim/summary.ts';
import { researchUses, rightUse, serviceCopies, twinUse, zoneUses } from '../uses.ts';
import { serviceInput } from './inputs.ts';

const NEXT_SERVICE = {
  mukerrer_fatura:
    'Aynı faturayı gösteren satırlardan yalnız birini bırakın; bölünmüş faturada payları kontrol edin.',
  kazanc_faturayi_asiyor: 'Faturasından çok kazanç gösteren satırın kazancını düzeltin.',
  dogrulanmali: 'Doğrulanmamış satırların koşullarını sözleşme ve faturadan tamamlayın.',
  transfer_bekliyor: "Kazancın tamamını beyan tarihine kadar Türkiye'ye getirin.",
  transfer_eksik: 'Transferi eksik ya da geç kalan satırları indirime katmadan beyan edin.',
  kazanc_dayanagi: 'Kazancın nasıl tespit edildiğini yazın.',
} as const;

export interface HizmetOptions {
  companyId: string;
  year: number;
  /** In kuruş; without it the deduction has no upper limit. */
  corporateEarningsMinor: number | null;
  today: string;
}

type ServiceRow = ReturnType<typeof listIhracServiceExports>[number];

/** Where nobody has typed it, the money must come home until the year's return is due. */
function withDeadline(db: Db): (row: ServiceRow) => ServiceRow & { transferDeadline: string } {
  // Rows of the same company and year share one due date, so it is worked out once for as long as
  // the returned function is kept.
  const known = new Map<string, string>();
  const returnDue = ({ companyId, taxYear }: ServiceRow) => {
    const key = `${companyId} ${taxYear}`;
    const before = known.get(key);
    if (before) return before;
    // The due date starts from the end of the fiscal year, and the company's type is taken as of
    // that same day, since it may change over time.
    const { endDate } = namedFiscalYear(db, companyId, taxYear);
    const due = extendedReturnDue(db, endDate, companyTypeOn(requireCompany(db, companyId), endDate));
    known.set(key, due);
    return due;
  };
  // A typed deadline wins and spares the lookup. The row is copied, so the stored one keeps its
  // empty deadline.
  return (row) => ({ ...row, transferDeadline: row.transferDeadline ?? returnDue(row) });
}

/** Whether each of the records counts, and what its deduction lacks. */
function decidedRows(
  db: Db,
  all: readonly ServiceRow[],
  { companyId, year, today }: Pick<HizmetOptions, 'companyId' | 'year'> & { today: string | null },
) {
  const rows = all.filter(({ status }) => status === 'aktif');
  // Without active rows none of the lookups below is made.
  if (!rows.length) return [];
  // The lira amount wins. Without it the invoice amount serves only if it is in TRY: 1,000 USD
  // with no lira amount gives null, which means unknown and not zero.
  const invoicedMinor = ({ amountTlMinor, currency, amountMinor }: ServiceRow) =>
    amountTlMinor ?? (currency === 'TRY' ? amountMinor : null);
  // The same shape goes into `zoneUses` for all rows and into `inZone` for one, so both must be
  // built by this function.
  const revenueOf = (row: ServiceRow) => ({
    companyId,
    projectId: row.projectId,
    documentNo: row.invoiceNo,
    day: row.invoiceOn,
    minor: invoicedMinor(row),
  });
  const { startDate: from, endDate: to } = namedFiscalYear(db, companyId, year);
  const inZone = zoneUses(db, [companyId], rows.map(revenueOf));
  const inResearch = researchUses(db, companyId, { from, to });
  // Built from the company alone, so the copies it finds do not depend on which rows the caller
  // handed in.
  const copiesOf = serviceCopies(db, companyId);
  const dated = withDeadline(db);
  return rows.map((row) => {
    const copies = copiesOf(row);
    const uses = [
      inZone(revenueOf(row)),
      inResearch(row.projectId),
      twinUse(row.id, copies),
      rightUse(row, invoicedMinor(row), copies),
    ].filter((use) => use !== null);
    const own = dated(row);
    const input = { ...serviceInput(own), uses };
    // Without a day the row's own deadline takes its place. A row due on 2026-04-30 is then
    // decided alike whether it is asked about in March or in December.
    const decided = decideRow(input, today ?? own.transferDeadline);
    const issues = [...serviceIssues(input, decided), ...invoiceIssues(row, invoicedMinor(row), copies)];
    // The row goes back as it came in, not as `own`. A completed deadline is therefore in the
    // result only if the caller had put it there, as `awaitedTransfers` does.
    return { row, ...decided, issues };
  });
}

/** The services whose earnings must still come home, in all companies. */
export function awaitedTransfers(db: Db, today: string): ServiceRow[] {
  // A deadline that falls on today is still open. Dropping the passed ones here spares their
  // groups the lookups that follow.
  const open = listIhracServiceExports(db, { statuses: ['aktif'] })
    .map(withDeadline(db))
    .filter(({ transferDeadline }) => transferDeadline >= today);
  // `decidedRows` looks up the uses for one company and year, so rows of all companies have to be
  // split before they are handed to it.
  return [...Map.groupBy(open, ({ companyId, taxYear }) => `${companyId} ${taxYear}`).values()].flatMap(
    (rows) => {
      const [first] = rows;
      // Grouping makes no empty group; the check is there for the type of `first`.
      if (!first) return [];
      const { companyId, taxYear: year } = first;
      return decidedRows(db, rows, { companyId, year, today })
        .filter((decided) => awaitsTransfer(serviceInput(decided.row), decided))
        .map(({ row }) => row);
    },
  );
}

/**
 * The year given to the calculation is cut from the law day and is not the named year itself: a
 * law day of 2026-06-30 gives 2026, whatever the fiscal year is called.
 */
const deductionOf = (
  db: Db,
  rows: ReturnType<typeof decidedRows>,
  { companyId, year, corporateEarningsMinor }: Omit<HizmetOptions, 'today'>,
) =>
  serviceDeduction(
    {
      year: Number(lawDayOfNamedYear(db, companyId, year).slice(0, 4)),
      rows: rows.map(({ row: { earningMinor }, decision }) => ({ earningMinor, decision })),
      corporateEarningsMinor,
    },
    loadGirisParams(db),
  );

/**
 * A year's deduction without a limit, of the year's records; none without any that count. Without a day each is judged on
 * its own last one, so that the answer changes with the records alone.
 */
export function unlimitedDeduction(
  db: Db,
  records: readonly ServiceRow[],
  { today, ...ofYear }: Pick<HizmetOptions, 'companyId' | 'year'> & { today: string | null },
) {
  const rows = decidedRows(db, records, { ...ofYear, today });
  // Null means that there is no active row, which callers tell apart from a figure of zero.
  return rows.length ? deductionOf(db, rows, { ...ofYear, corporateEarningsMinor: null }).deduction : null;
}

/**
 * False for no figure, for an unknown value and for zero alike.
 */
const isPositive = (deduction: Figure | null): deduction is Figure => deduction?.value?.gt(0) === true;

/** A year's services up to a day, all of them at its end; and those of which nobody knows whether they were before it. */
function servicesUntil(db: Db, companyId: string, year: number, until: string | undefined) {
  const records = listIhracServiceExports(db, { companyIds: [companyId], taxYear: year });
  // At the year's end the day of an invoice no longer matters, so undated rows count too. With a
  // year ending on 2025-12-31 and a limit of 2025-06-30, an invoice of that day counts, one of
  // 2025-07-01 is in neither list, and one without a date is in `undated`.
  if (!until || until >= namedFiscalYear(db, companyId, year).endDate)
    return { counted: records, undated: [] };
  return {
    counted: records.filter(({ invoiceOn }) => invoiceOn && invoiceOn <= until),
    undated: records.filter(({ invoiceOn }) => !invoiceOn),
  };
}

/** Why the earnings up to a day may lack a part of their services' deduction. */
export function tarihsizHizmetler(db: Db, companyId: string, year: number, until?: string): string | null {
  const { undated } = servicesUntil(db, companyId, year, until);
  const deduction = unlimitedDeduction(db, undated, { companyId, year, today: null });
  // Speaks up only when the undated rows would really deduct something, and names that amount.
  // Without a limit there are no undated rows and so no message.
  return until && isPositive(deduction)
    ? `Hizmet ihracatında fatura tarihi yazılmamış satırlar var: ${formatTRY(deduction.value)} indirim ${formatDateTR(until)} gününe kadarki kazançtan düşülmedi. Fatura tarihlerini yazın.`
    : null;
}

/** Why exported services take nothing off the earnings yet, or less than they may. */
export function acikHizmetler(db: Db, companyId: string, year: number, until?: string): string | null {
  const { counted } = servicesUntil(db, companyId, year, until);
  const deduction = unlimitedDeduction(db, counted, { companyId, year, today: null });
  const { value, status } = deduction ?? {};
  // Open means that the value is unknown, or that it is zero while the figure is only partial. A
  // settled zero is an answer and gives no message, and neither does a positive value.
  const isOpen = deduction && !value?.gt(0) && (!value || status === 'kismi');
  return (
    [
      isOpen &&
        "Hizmet ihracatı var, ama koşulları doğrulanmadığı ya da kazancın tamamı Türkiye'ye getirilmediği için indirimi önerilmedi; Hizmet İhracatı Desteği ekranında kontrol edin.",
      tarihsizHizmetler(db, companyId, year, until),
    ]
      .filter(Boolean)
      .join(' ') || null
  );
}

/** What exported services take off a fiscal year's earnings, or off those up to a day; none without any. */
export function hizmetIhracatiIndirimi(
  db: Db,
  companyId: string,
  year: number,
  until?: string,
): Figure | null {
  const { counted } = servicesUntil(db, companyId, year, until);
  const deduction = unlimitedDeduction(db, counted, { companyId, year, today: null });
  // The deduction leaves out the undated rows, so their message goes along with it as the reason
  // why it may be too low.
  return isPositive(deduction)
    ? settledFigure(deduction, tarihsizHizmetler(db, companyId, year, until))
    : null;
}

export function buildHizmetView(
  db: Db,
  { companyId, year, corporateEarningsMinor, today }: HizmetOptions,
): HizmetView {
  // The whole year is read, archived rows included: `decidedRows` drops those from the
  // calculation, and the view lists them separately.
  const all = listIhracServiceExports(db, { companyIds: [companyId], taxYear: year });
  const rows = decidedRows(db, all, { companyId, year, today });
  // `params` is taken out first, so that only figures are left for `figuresToDto`.
  const { params, ...deduction } = deductionOf(db, rows, { companyId, year, corporateEarningsMinor });
  // Closed banks stay among the choices, marked as archived, so that a row which still names one
  // can show it.
  return {
    asOf: today,
    year,
    ...summaryOf(
      db,
      rows.map(({ row }) => row),
      rows.flatMap(({ issues }) => entriesOf(companyId, issues)),
      {
        noun: 'hizmet ihracatı',
        steps: NEXT_SERVICE,
        empty: 'Yurt dışına verdiğiniz hizmetin ilk faturasını ekleyerek başlayın.',
        quiet: 'Bekleyen işlem görünmüyor; indirimi beyannameye aktarmadan önce dayanağını kontrol edin.',
      },
    ),
    params: girisParamUsage(params),
    rows,
    archived: all.filter(({ status }) => status === 'arsiv'),
    ...figuresToDto(deduction),
    choices: {
      projects: projectChoices(db, [companyId]),
      banks: listBanks(db, { includeArchived: true }).map(({ id, name, status }) => ({
        id,
        name,
        archived: status !== 'aktif',
      })),
      sales: listDdTransactionsOfCompany(db, companyId).map(({ id, saleDate, kind, reference }) => ({
        id,
        name: [formatDateTR(saleDate), DD_ISLEM_TURU_ADLARI[kind], reference].filter(Boolean).join(' · '),
      })),
    },
  };
}
