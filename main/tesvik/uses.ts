// Who already counts an invoice, a person's day, a revenue or a grant, and how much of it. Each answer comes from the
// records as they stand; nothing of it is stored, and no other calculation's result is read.
import { addMonthsIso } from '#shared/dates/add-months.ts';
import { monthOf } from '#shared/dates/months.ts';
import { meets } from '#shared/dates/span.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { isVatOf } from '#shared/sheets/vat-rates.ts';
import { isUnsupported } from '#shared/tesvik/arge/supported-project.ts';
import { type ExpenseUse, usedMinor } from '#shared/tesvik/destek/expense-uses.ts';
import { isBookedStaff } from '#shared/tesvik/destek/staff-costs.ts';
import { type InvoiceCopy, TELL_PARTS_APART } from '#shared/tesvik/invoice-copies.ts';
import type { RevenueUse } from '#shared/tesvik/revenue-use.ts';
import { splitByKey } from '#shared/tesvik/teknokent/keys.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { askedMinor } from '#shared/tesvik/tubitak/amounts.ts';
import { isOpenClaim, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import { formatMonth } from '#shared/text/dates.ts';
import { identityKey, valueKey } from '#shared/text/folding.ts';
import type { Db } from '../db/connection.ts';
import { listResearchProjects } from '../db/stores/tesvik/arge/records.ts';
import { listGirisIpAssets, listGirisIpIncomes } from '../db/stores/tesvik/girisim/records.ts';
import { listIhracServiceExports } from '../db/stores/tesvik/ihracat/records.ts';
import { listTgbRevenues } from '../db/stores/tesvik/teknokent/lines.ts';
import { listTgbCalculations, listTgbPoolLines, zoneReader } from '../db/stores/tesvik/teknokent/records.ts';
import {
  type InvoiceDays,
  type InvoicePool,
  listDeductedProjects,
  listExpenseAllocations,
  listExpenseClaims,
  listRepeatedInvoices,
  listStaffDays,
  listStaffExpenses,
  listSupportedDays,
  listTimesOfDay,
  type RepeatedInvoice,
  sumTimeShares,
} from '../db/stores/tesvik/uses.ts';
import { scopeReader } from './teknokent/project.ts';

type Claim = ReturnType<typeof listExpenseClaims>[number];

/** What was refused, and what an ended contract leaves undecided, is asked of nobody any more. */
const claimedMinorOf = (claim: Claim): number =>
  TKD_FAILED_STAGES.includes(claim.stage) && isOpenClaim(claim) ? 0 : askedMinor(claim);

/** What supports take of some expenses. A file's claims and its own support record are one support. */
export function usesOfExpenses(
  db: Db,
  expenseIds: readonly string[],
): (expenseId: string) => readonly ExpenseUse[] {
  const uses = new Map<string, Map<string, ExpenseUse>>();
  const add = (
    expenseId: string,
    use: Pick<ExpenseUse, 'by' | 'label' | 'programCode'>,
    amounts: Partial<Pick<ExpenseUse, 'allocatedMinor' | 'claimedMinor'>>,
  ) => {
    const own = uses.get(expenseId) ?? new Map<string, ExpenseUse>();
    const { allocatedMinor = 0, claimedMinor = 0 } = amounts;
    const known = own.get(use.by) ?? { ...use, allocatedMinor: 0, claimedMinor: 0 };
    own.set(use.by, {
      ...known,
      allocatedMinor: known.allocatedMinor + allocatedMinor,
      claimedMinor: known.claimedMinor + claimedMinor,
    });
    uses.set(expenseId, own);
  };
  if (expenseIds.length) {
    for (const { expenseId, supportId: by, title, programCode, resolvedMinor } of listExpenseAllocations(
      db,
      expenseIds,
    ))
      add(expenseId, { by, label: title, programCode }, { allocatedMinor: resolvedMinor ?? 0 });
    for (const claim of listExpenseClaims(db, expenseIds)) {
      const { expenseId, fileId, supportId, projectCode, programCode } = claim;
      const use = { by: supportId ?? fileId, label: `TÜBİTAK talebi (${projectCode})`, programCode };
      add(expenseId, use, { claimedMinor: claimedMinorOf(claim) });
    }
  }
  return (expenseId) => [...(uses.get(expenseId)?.values() ?? [])];
}

const PARENTS: Readonly<Record<RepeatedInvoice['kind'], (name: string) => string>> = {
  gider: (code) => `${code} projesi`,
  kullanim: (label) => `"${label}" ihracat desteği`,
  makine: (certificateNo) => `${certificateNo} numaralı teşvik belgesi`,
};

/** Records of one invoice with other amounts are its parts, unless one of them has the VAT, too. */
const mayBeWhole = (minor: number | null, other: number | null): boolean =>
  minor === null ||
  other === null ||
  minor === other ||
  isVatOf(Math.abs(minor - other), Math.min(minor, other));

/** Where else the invoice of a record stands. In one place it may be entered part by part, but no part twice. */
export function invoiceCopies(
  db: Db,
  pool: InvoicePool,
  companyIds: readonly string[] | null,
  days: InvoiceDays,
): (recordId: string) => readonly InvoiceCopy[] {
  if (days.days?.length === 0) return () => [];
  const byInvoice = Map.groupBy(listRepeatedInvoices(db, pool, companyIds, days), ({ invoice }) => invoice);
  const copies = new Map<string, InvoiceCopy[]>();
  for (const records of byInvoice.values())
    for (const own of records)
      copies.set(
        own.id,
        records
          .filter(
            ({ id, parentId, description, minor }) =>
              id !== own.id &&
              mayBeWhole(minor, own.minor) &&
              (parentId !== own.parentId || (description === own.description && minor === own.minor)),
          )
          .map(({ id, kind, parent, minor }) => ({
            id,
            owner: PARENTS[kind](parent),
            sameAmount: minor !== null && minor === own.minor,
          })),
      );
  return (recordId) => copies.get(recordId) ?? [];
}

/** One cost that stands in several records, with what supports take of each. */
export interface SharedCost {
  key: string;
  label: string;
  totalMinor: number | null;
  shares: readonly { supportId: string; minor: number }[];
  settledBy?: string;
}

/** Invoices that several projects hold with their whole amount, each with supports of its own. */
export function sharedInvoices(
  db: Db,
  companyIds: readonly string[] | null,
): (SharedCost & { expenseIds: readonly string[] })[] {
  const days = listSupportedDays(db, companyIds);
  const records = days.length
    ? listRepeatedInvoices(db, 'harcama', companyIds, { days }).filter(({ kind }) => kind === 'gider')
    : [];
  const usesOf = usesOfExpenses(
    db,
    records.map(({ id }) => id),
  );
  const sharesOf = ({ id }: RepeatedInvoice) =>
    usesOf(id)
      .map((use) => ({ supportId: use.by, minor: usedMinor(use) }))
      .filter(({ minor }) => minor > 0);
  return [...Map.groupBy(records, ({ invoice, minor }) => `${invoice} ${minor}`)].flatMap(([key, all]) => {
    const supported = all.filter((record) => sharesOf(record).length > 0);
    const [first] = supported;
    if (!first || supported.length < 2) return [];
    const projects = [...new Set(supported.map(({ parent }) => parent))].join(' ve ');
    return {
      key,
      label: `${projects} projelerinde yazılı aynı fatura (${first.description})`,
      totalMinor: first.minor,
      shares: supported.flatMap(sharesOf),
      settledBy: `${TELL_PARTS_APART}.`,
      expenseIds: supported.map(({ id }) => id),
    };
  });
}

/** A project's wages of one booking of which one support takes the expense and another, or the same, the staff's time. */
export function sharedWages(db: Db, companyIds: readonly string[] | null): SharedCost[] {
  const times = sumTimeShares(db, companyIds);
  if (!times.length) return [];
  const expenses = listStaffExpenses(db, [...new Set(times.map(({ projectId }) => projectId))]);
  const usesOf = usesOfExpenses(
    db,
    expenses.map(({ id }) => id),
  );
  const bookings = Map.groupBy(
    expenses,
    ({ projectId, expenseDate }) => `${projectId} ${monthOf(expenseDate)}`,
  );
  /** The first booking after a month's work bears it, as `isBookedStaff` has it. */
  const bearing = (projectId: string, month: string) =>
    expenses.find((expense) => expense.projectId === projectId && isBookedStaff(month, expense.expenseDate));
  const timesOf = Map.groupBy(times, ({ projectId, month }) => {
    const booked = bearing(projectId, month);
    return booked ? `${projectId} ${monthOf(booked.expenseDate)}` : null;
  });
  return [...bookings].flatMap(([key, booked]) => {
    const ofExpenses = booked.flatMap(({ id }) =>
      usesOf(id).map((use) => ({ supportId: use.by, minor: usedMinor(use) })),
    );
    const ofTime = timesOf.get(key) ?? [];
    const [first] = booked;
    if (!first || !ofTime.length || !ofExpenses.some(({ minor }) => minor > 0)) return [];
    const amounts = booked.map(({ amountMinor }) => amountMinor);
    return {
      key,
      label: `Personel ücretleri: ${first.projectCode}, ${formatMonth(monthOf(first.expenseDate))}`,
      totalMinor: amounts.includes(null)
        ? null
        : amounts.reduce<number>((sum, minor) => sum + (minor ?? 0), 0),
      shares: [...ofExpenses, ...ofTime].filter(({ minor }) => minor > 0),
    };
  });
}

interface PersonDay {
  companyId: string;
  /** The code by which projects and staff know the person. */
  personRef: string;
  day: string;
}

/** What a person has worked on a day, over all projects and both screens; a staff day and its entry are one. */
export function timesOfPerson(db: Db, { companyId, personRef, day }: PersonDay) {
  const isOwn = (record: { personRef: string }) => identityKey(record.personRef) === identityKey(personRef);
  const days = listStaffDays(db, companyId, day).filter(isOwn);
  const mirrored = new Set(days.map(({ timeEntryId }) => timeEntryId));
  return [
    ...days,
    ...listTimesOfDay(db, companyId, day)
      .filter((entry) => isOwn(entry) && !mirrored.has(entry.id))
      .map((entry) => ({ ...entry, timeEntryId: entry.id, category: 'merkez_ici' as const })),
  ];
}

interface Revenue {
  companyId: string;
  projectId: string | null;
  documentNo: string | null;
  day: string | null;
  /** In lira. */
  minor: number | null;
}

export const paperKey = (number: string | null): string => valueKey(number).replace(/[\s-]/g, '');

/** Empty for a record without a number, which is no other's copy: “Dekont” names a kind of paper. */
const numberKey = (number: string | null): string => (/\d/.test(number ?? '') ? paperKey(number) : '');

/** Three characters of the series, the year and nine digits: no other invoice has it. */
const EINVOICE_NUMBER = /^[a-z\d]{3}20\d{11}$/;

/**
 * Whether two records are of one invoice; where a number is missing, the day and the amount tell. They leave it open where
 * one of the records doesn't name its project either.
 */
function isSameRevenue(a: Revenue, b: Revenue): boolean | 'perhaps' {
  if (a.companyId !== b.companyId) return false;
  const isOneProject = a.projectId === b.projectId;
  const [number, other] = [numberKey(a.documentNo), numberKey(b.documentNo)];
  if (number && other)
    return number === other && (isOneProject || a.day === b.day || EINVOICE_NUMBER.test(number));
  const isAlike = a.day !== null && a.day === b.day && a.minor !== null && a.minor === b.minor;
  return isAlike && (isOneProject || ((a.projectId === null || b.projectId === null) && 'perhaps'));
}

type ServiceExport = ReturnType<typeof listIhracServiceExports>[number];

interface InvoiceRecord {
  id: string;
  label: string;
  taxYear: number;
  number: string;
  day: string | null;
  service: ServiceExport | null;
  /** Of the invoice, what a patent's exemption counts. */
  ofRightMinor: number;
}

/** Parts of one invoice differ in one of these. */
const OF_A_PART = [
  'projectId',
  'serviceKind',
  'currency',
  'amountMinor',
  'earningMinor',
] as const satisfies readonly (keyof ServiceExport)[];

/** The company's other records of one exported service's invoice, whatever their year; a patent's income is one, too. */
export function serviceCopies(
  db: Db,
  companyId: string,
): (record: ServiceExport) => readonly (InvoiceRecord & { isTwin: boolean })[] {
  const own = { companyIds: [companyId], statuses: ['aktif'] as const };
  const incomes = listGirisIpIncomes(db, own);
  const titles = new Map(
    incomes.length ? listGirisIpAssets(db, own).map(({ id, title }) => [id, title]) : [],
  );
  const records: InvoiceRecord[] = [
    ...listIhracServiceExports(db, own).map((service) => ({
      id: service.id,
      label: service.label,
      taxYear: service.taxYear,
      number: numberKey(service.invoiceNo),
      day: service.invoiceOn,
      service,
      ofRightMinor: 0,
    })),
    ...incomes.map(({ id, assetId, documentRef, incomeOn, attributedMinor }) => ({
      id,
      label: `"${titles.get(assetId) ?? ''}" hakkının geliri`,
      taxYear: Number(incomeOn.slice(0, 4)),
      number: numberKey(documentRef),
      day: incomeOn,
      service: null,
      ofRightMinor: attributedMinor ?? 0,
    })),
  ];
  const byNumber = Map.groupBy(records, ({ number }) => number);
  return (asked) => {
    const { id, invoiceNo, invoiceOn } = asked;
    const number = numberKey(invoiceNo);
    if (!number) return [];
    return (byNumber.get(number) ?? [])
      .filter(
        ({ id: other, day }) =>
          other !== id && (EINVOICE_NUMBER.test(number) || !day || !invoiceOn || day === invoiceOn),
      )
      .map((record) => ({
        ...record,
        isTwin: OF_A_PART.every((field) => record.service?.[field] === asked[field]),
      }));
  };
}

/** Of an invoice that was entered twice alike, the earnings are deducted once: as they were first entered. */
export function twinUse(id: string, copies: ReturnType<ReturnType<typeof serviceCopies>>): RevenueUse | null {
  const first = copies.find((copy) => copy.isTwin && copy.id < id);
  return first
    ? {
        state: 'belirsiz',
        reason: `Aynı fatura aynı kazançla "${first.label}" satırında (${first.taxYear}) da var; kazancı bir kez indirilir. Satırlar faturanın ayrı parçalarıysa her birine kendi tutarını yazın, değilse birini arşive alın.`,
      }
    : null;
}

/** An invoice for a right and a service has earned no more than it asks for: beyond that one of the two counts it again. */
export function rightUse(
  { earningMinor }: Pick<ServiceExport, 'earningMinor'>,
  invoicedMinor: number | null,
  copies: ReturnType<ReturnType<typeof serviceCopies>>,
): RevenueUse | null {
  const rights = copies.filter(({ ofRightMinor }) => ofRightMinor > 0);
  const taken = rights.reduce((sum, { ofRightMinor }) => sum + ofRightMinor, 0);
  const [first] = rights;
  if (!first || (invoicedMinor !== null && taken + (earningMinor ?? 0) <= invoicedMinor)) return null;
  return {
    state: 'belirsiz',
    reason: `Aynı faturanın kazancı ${first.label} olarak patent istisnasında da var; bir kazanç iki kez düşülmez. Fatura ikisi içinse hakka ve hizmete düşen kazancı ayrı yazın, değilse kayıtlardan birini arşive alın.`,
  };
}

interface InvoiceLine {
  projectId: string;
  documentNo: string | null;
  day: string;
  description: string;
  amountMinor: number | null;
  /** It has no invoice: projects that name one payroll each bear their own part of it. */
  isWage?: boolean;
}

/**
 * Whether the lines named before hold an invoice's amount already, with its number. Equal parts of one project's invoice
 * differ in what they are for.
 */
export function repeatedInvoices() {
  const known = new Map<string, InvoiceLine[]>();
  return (line: InvoiceLine): string | null => {
    const { documentNo, day, amountMinor, projectId, description, isWage = false } = line;
    const number = numberKey(documentNo);
    if (!number || !amountMinor) return null;
    const key = [number, EINVOICE_NUMBER.test(number) ? '' : day, amountMinor].join(' ');
    const before = known.get(key) ?? [];
    known.set(key, [...before, line]);
    const isRepeated = before.some((one) =>
      one.projectId === projectId ? one.description === description : !isWage,
    );
    return isRepeated ? documentNo : null;
  };
}

/** Of an invoice whose day a record doesn't tell; none without a number. */
export function amountKey({ documentNo, amountMinor }: Pick<InvoiceLine, 'documentNo' | 'amountMinor'>) {
  const number = numberKey(documentNo);
  return number && amountMinor ? `${number} ${amountMinor}` : null;
}

/** Which part of a company's invoice its technopark's calculation files take as a cost of the exempt activity. */
export function zoneShares(
  db: Db,
  companyId: string,
): (invoice: { documentNo: string | null; amountMinor: number | null }) => Decimal | null {
  const files = listTgbCalculations(db, { companyIds: [companyId], statuses: ['aktif'] });
  const lines = listTgbPoolLines(
    db,
    files.map(({ id }) => id),
  );
  const shares = new Map<string, Decimal>();
  for (const line of lines) {
    const key = amountKey(line);
    const share =
      line.treatment === 'ortak'
        ? splitByKey(line.amountMinor ?? 0, line)?.share
        : ZONE_PARTS[line.treatment];
    // The files of a year and of its quarters name the same one.
    if (key && share && !shares.get(key)?.gte(share)) shares.set(key, share);
  }
  return (invoice) => shares.get(amountKey(invoice) ?? '') ?? null;
}

const ZONE_PARTS = { dogrudan_istisnali: ONE, vergiye_tabi: ZERO } as const;

interface RightIncome {
  companyId: string;
  documentRef: string | null;
  incomeOn: string;
  amountMinor: number;
  attributedMinor: number | null;
}

/**
 * Whether the rights named before have used up an invoice; asked in order, of what is exempt alone. An invoice for several
 * rights stands with its whole amount under each, and what of it belongs to that one.
 */
export function invoicesOfRights() {
  const used = new Map<string, { right: string; minor: number }>();
  return (right: string, income: RightIncome): RevenueUse | null => {
    const { companyId, documentRef, incomeOn, amountMinor, attributedMinor } = income;
    const number = numberKey(documentRef);
    if (!number) return null;
    const day = EINVOICE_NUMBER.test(number) ? '' : incomeOn;
    const key = [companyId, number, day, amountMinor].join(' ');
    const before = used.get(key);
    const minor = (before?.minor ?? 0) + (attributedMinor ?? 0);
    if (before && minor > amountMinor)
      return {
        state: 'belirsiz',
        reason: `Aynı fatura "${before.right}" hakkının gelirlerinde sayıldı. Fatura iki hak içinse iki kayda da faturanın tamamını ve o hakka atfedilen kazancı yazın; değilse kayıtlardan birini arşive alın.`,
      };
    used.set(key, { right: before?.right ?? right, minor });
    return null;
  };
}

/** So far apart at most do two records of one invoice lie. */
const MONTHS_APART = 3;

/** Whether a technopark's exemption counts a revenue. */
export function zoneUses(
  db: Db,
  companyIds: readonly string[],
  revenues: readonly Revenue[],
): (revenue: Revenue) => RevenueUse | null {
  const days = revenues.flatMap(({ day }) => day ?? []).sort();
  const [first, last] = [days[0], days.at(-1)];
  // A number tells an invoice also where the two records have booked it on different days or with different projects.
  const around =
    first && last && days.length === revenues.length
      ? { from: addMonthsIso(first, -MONTHS_APART), to: addMonthsIso(last, MONTHS_APART) }
      : {};
  const lines = revenues.length ? listTgbRevenues(db, { companyIds, ...around }) : [];
  if (!lines.length) return () => null;
  const judge = scopeReader(db, { companyIds });
  return (revenue) => {
    const outcomesOf = (likeness: true | 'perhaps') =>
      lines
        .filter(
          (line) =>
            isSameRevenue(revenue, { ...line, day: line.revenueDate, minor: line.amountMinor }) === likeness,
        )
        .map((line) => judge(line)?.result.outcome ?? 'dogrulanmali');
    const outcomes = outcomesOf(true);
    if (!outcomes.length && outcomesOf('perhaps').includes('kapsamda'))
      return {
        state: 'belirsiz',
        reason:
          'Aynı gün, aynı tutarda bir gelir teknokentte istisna kazanç olarak sayılıyor. Aynı faturaysa ikinci kez düşülemez; ayrı faturalarsa iki kayda da fatura numarasını yazın.',
      };
    if (outcomes.includes('kapsamda'))
      return {
        state: 'sayiliyor',
        reason: 'Aynı fatura teknokentte istisna kazanç olarak sayılıyor; ikinci kez düşülemez.',
      };
    return outcomes.includes('dogrulanmali')
      ? {
          state: 'belirsiz',
          reason: 'Aynı fatura teknokent gelirleri arasında; istisnaya girip girmediği orada belli değil.',
        }
      : null;
  };
}

/** A company's projects whose spending of some days enters the research deduction. */
function deductedProjects(db: Db, companyId: string, days: { from: string; to: string }) {
  const deducted = listDeductedProjects(db, companyId, days);
  return deducted.size
    ? listResearchProjects(db, companyId).filter(({ projectId }) => deducted.has(projectId))
    : [];
}

/** The deduction waits for somebody to support the project. */
const isUndecided = (project: ReturnType<typeof deductedProjects>[number]) =>
  project.beneficiaryPath === 'destekli_proje' && isUnsupported(project);

/** Projects whose spending in a technopark enters the research deduction; what they spent before they came there may. */
export function deductedWhileInZone(
  db: Db,
  companyId: string,
  days: { from: string; to: string },
): ReadonlySet<string> {
  const zoneOn = zoneReader(db, { companyIds: [companyId] });
  const spending = [...listDeductedProjects(db, companyId, days)];
  return new Set(
    spending.flatMap(([projectId, spent]) => {
      const zone = zoneOn(projectId, spent.to);
      return zone && meets(exemptSpan(zone), spent) ? projectId : [];
    }),
  );
}

/** Law 5746, art. 4/5: whoever deducts a project's spending gets no exemption in a technopark for its earnings. */
export function deductedInZone(
  db: Db,
  companyId: string,
  days: { from: string; to: string },
  projectIds: ReadonlySet<string>,
): string[] {
  if (!projectIds.size) return [];
  const inZone = deductedWhileInZone(db, companyId, days);
  return deductedProjects(db, companyId, days)
    .filter(
      (project) =>
        projectIds.has(project.projectId) && inZone.has(project.projectId) && !isUndecided(project),
    )
    .map(
      ({ code }) =>
        `${code}: projenin harcamaları Ar-Ge indiriminde de var. Ondan yararlanan, teknokent kazanç istisnasından ayrıca yararlanamaz (5746 sayılı Kanun md. 4/5); birini seçin.`,
    );
}

/** The same article: whoever deducts a project's spending gets no relief on its exports. */
export function researchUses(
  db: Db,
  companyId: string,
  days: { from: string; to: string },
): (projectId: string | null) => RevenueUse | null {
  const projects = new Map(deductedProjects(db, companyId, days).map((link) => [link.projectId, link]));
  return (projectId) => {
    const project = projectId && projects.get(projectId);
    if (!project) return null;
    const what = `${project.code} projesinin harcamaları bu yılın Ar-Ge indiriminde`;
    return isUndecided(project)
      ? { state: 'belirsiz', reason: `${what}; indirimin hakkı henüz belli değil.` }
      : {
          state: 'sayiliyor',
          reason: `${what}; bundan yararlanan, hizmet ihracatı indiriminden ayrıca yararlanamaz (5746 sayılı Kanun md. 4/5).`,
        };
  };
}
