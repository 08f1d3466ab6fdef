// The sections that support reports have of their own.

import { setImmediate } from 'node:timers/promises';
import { PAYROLL_KIND_LABELS } from '#shared/bordro/kinds.ts';
import { payrollPeriodText } from '#shared/bordro/reports.ts';
import { incentiveName } from '#shared/bordro/uygunluk/catalog.ts';
import { withPauses } from '#shared/data/steps.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import type { ParameterVersion } from '#shared/parametre/versions.ts';
import type { ReportCell, TableSection } from '#shared/rapor/document.ts';
import { CALL_STATUS_LABELS } from '#shared/tesvik/destek/catalogue.ts';
import { callAcceptsApplications, callStatusOn } from '#shared/tesvik/destek/program/card-state.ts';
import type { DestekRaporEki } from '#shared/tesvik/destek/raporlar.ts';
import { isBookedStaff } from '#shared/tesvik/destek/staff-costs.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import { outdatedCalculations } from '../../../bordro/hesap/saved.ts';
import type { Db } from '../../../db/connection.ts';
import { listPayrollCalculations } from '../../../db/stores/bordro/payroll-calculations.ts';
import { sumSgkUsageByMonth } from '../../../db/stores/bordro/sgk-usage.ts';
import type { CompanyRow } from '../../../db/stores/sirket/companies.ts';
import { listDestekCalls, listDestekPrograms } from '../../../db/stores/tesvik/destek/catalogue.ts';
import { lastStaffExpenses, sumDestekTimesByPerson } from '../../../db/stores/tesvik/destek/entries.ts';
import { sumArgeRunsByMonth } from '../../../db/stores/tesvik/personel/records.ts';
import { parameterVersionsOf } from '../../../parametre/snapshots.ts';
import type { ReportBuildContext } from '../../../rapor/definitions/build-context.ts';
import { reportRegistry } from '../../../rapor/definitions/registry.ts';
import { textTable } from '../../../rapor/definitions/report-parts.ts';
import { provided } from '../../../runtime/provided.ts';
import { noteNeed } from '../../../users/noted-needs.ts';
import type { ymmLawDays } from '../../../uyum/ymm/detail.ts';
import type { ymmItemTable } from '../../../uyum/ymm/report-section.ts';
import { outdatedRunsOfAllMonths } from '../../personel/incentive.ts';
import { peopleWithoutRun } from '../../personel/people-without-run.ts';
import { TRACE_STATES, type TraceEntry } from './trace.ts';

/**
 * Filled from outside and read with get() only when the ymm-kalemleri section is built. The types
 * come through type-only imports, which vanish at run time, so this line adds no run-time import
 * of the uyum code.
 */
export const adviserItems = provided<typeof ymmItemTable>('YMM dosyalarının kalemleri');
export const adviserLawDays = provided<typeof ymmLawDays>('YMM dosyalarının yılları');

/** A legal value with the years of the files for which it holds; without them it holds for all. */
export interface LegalValue {
  version: ParameterVersion;
  /**
   * Sorted and without repeats. The yasal-degerler table prints them after the name, as in "Ad
   * (2024, 2025)", and prints the bare name when the list is empty.
   */
  years: readonly number[];
}

/** The values of the files' own years; of today where there is no file. */
export function legalValuesOf(
  db: Db,
  prefixes: readonly string[],
  files: readonly { year: number; day: string }[],
  today: string,
): LegalValue[] {
  // Keyed by day, so two files with the same day ask for the versions once, and the year of the
  // later file in the list stays. The year 0 only fills the slot for today: with one day and one
  // version of a code, differs below is false and the 0 isn't shown.
  const days = new Map(
    (files.length ? files : [{ day: today, year: 0 }]).map(({ day, year }) => [day, year]),
  );
  // One entry for each pair of day and version, so a version that holds on three days stands here
  // three times. The count below relies on these repeats.
  const found = [...days].flatMap(([day, year]) =>
    parameterVersionsOf(db, prefixes, day).map((version) => ({ version, year })),
  );
  // Grouped first by code, then by start date, because the same code can have another version in
  // another file's year. Each start date of a code gives one result.
  return [...Map.groupBy(found, ({ version }) => version.code).values()].flatMap((ofCode) => {
    const byStart = [...Map.groupBy(ofCode, ({ version }) => version.validFrom).values()];
    return byStart.flatMap((same) => {
      const [first] = same;
      // The default sort compares as text, which gives the right order for years of four digits.
      const years = [...new Set(same.map(({ year }) => year))].sort();
      // Years are named only where they tell something. With files of 2024 and 2025, a code whose
      // one version is found on both days has same.length 2 and days.size 2, so it gets no years.
      // A code with two start dates gets [2024] and [2025] on its two entries. A code found only
      // on the 2025 day has 1 < 2 and gets [2025].
      const differs = byStart.length > 1 || same.length < days.size;
      // A group always has a first element; the check is for the type, and flatMap would drop the
      // empty list.
      return first ? { version: first.version, years: differs ? years : [] } : [];
    });
  });
}

/**
 * What is collected once for a report and handed to each section builder, which picks the fields
 * it needs. The lists are readonly because the sections share them.
 */
interface Gathered {
  ctx: ReportBuildContext;
  /**
   * Sections take both the ids for their queries and the names for their rows from this list, so
   * it sets which companies the tables speak of.
   */
  companies: readonly CompanyRow[];
  today: string;
  /** Year and month. */
  month: string;
  legalValues: readonly LegalValue[];
  /** Of the advisers' files, whose values these are. */
  lawYears: readonly number[];
  /**
   * The kaynak-izi section prints the entries this list holds when it is called, so they must be
   * in it by then.
   */
  trace: readonly TraceEntry[];
}

/** The calls of the catalogue, each judged by its status and its dates together. */
export function callsTable(db: Db, today: string): TableSection {
  // Keyed by id so that each call finds its program without another query.
  const programs = new Map(listDestekPrograms(db).map((program) => [program.id, program]));
  const dateText = (date: string | null) => (date ? formatDate(date) : BILGI_BEKLENIYOR);
  return {
    type: 'table',
    heading: 'Katalogdaki çağrılar',
    sheetName: 'Çağrılar',
    source:
      'Teşvik ve Destek > Destek programları > Destek Kataloğu. Katalogda olmak açık çağrı demek değildir; son sütun statü ve tarihleri birlikte değerlendirir.',
    columns: [
      { key: 'program', label: 'Program', weight: 2.2 },
      { key: 'call', label: 'Çağrı no', weight: 1 },
      { key: 'title', label: 'Çağrı', weight: 2.4 },
      { key: 'status', label: 'Statü', weight: 1.2 },
      { key: 'opens', label: 'Açılış', weight: 1 },
      { key: 'closes', label: 'Kapanış', weight: 1 },
      { key: 'open', label: 'Başvuruya açık mı', weight: 1.4 },
    ],
    rows: listDestekCalls(db, { statuses: ['aktif'] }).map((call) => {
      // Only records with the status aktif come here, which is the state of the catalogue record
      // and not of the call. A call may name a program that isn't in the map; it then keeps its
      // row under "Bilinmeyen program" and counts as closed, since there is no program to judge it
      // with.
      const program = programs.get(call.programId);
      // The status column and the last column are worked out apart. A call stored as acik that
      // closes on 2026-01-14 gives "Hayır" in the last column on 2026-01-15. A missing date is
      // shown as awaited, not as a dash.
      return {
        program: program ? `${program.code} · ${program.name}` : 'Bilinmeyen program',
        call: call.callNo ?? '-',
        title: call.title,
        status: CALL_STATUS_LABELS[callStatusOn(call, today)],
        opens: dateText(call.opensOn),
        closes: dateText(call.closesOn),
        open: program && callAcceptsApplications(call, program, today) ? 'Evet: başvuruya açık' : 'Hayır',
      };
    }),
  };
}

/**
 * Serves twice in a table: its keys are the company ids for the query, its values the names for
 * the rows.
 */
const namesOf = (companies: readonly CompanyRow[]) => new Map(companies.map(({ id, name }) => [id, name]));

/** A sum that isn't whole; without any amount there is none. Its note also stands above the report, alone. */
const partial = (minor: number | null, note: string | null): ReportCell =>
  note ? { value: minor, status: minor === null ? 'eksik' : 'kismi', note } : minor;

/**
 * Returns null when nothing is unknown, and partial then passes the bare amount through. With 2
 * unknown the note says that 2 records have no amount, and the cell becomes kismi, or eksik if
 * there is no sum at all.
 */
const lackingAmounts = (subject: string, unknown: number) =>
  unknown ? `${subject}: ${unknown} kaydın tutarı yok.` : null;

/**
 * Gives one row for each sum of minutes and cost in the chosen month. The cost cell is marked when
 * records lack an amount, unless the person's wage is already booked among the project's expenses.
 */
function timesTable({ ctx, companies, month }: Gathered): TableSection {
  const names = namesOf(companies);
  const times = sumDestekTimesByPerson(ctx.db, [...names.keys()], month);
  // A project comes back once for each person who worked on it, so its id is made unique before
  // the expenses are looked up.
  const booked = lastStaffExpenses(ctx.db, [...new Set(times.map(({ projectId }) => projectId))]);
  /** Wages among the project's expenses need no amounts beside the hours. */
  const needsNone = ({ projectId, costMinor }: (typeof times)[number]) =>
    costMinor === null && isBookedStaff(month, booked.get(projectId));
  // A cost of 500000 with 1 unknown record is shown as kismi with a note. A null cost with 3
  // unknown records is eksik, but if the project's expenses already hold staff for this month it
  // stays a plain empty cell without a note. A cost that is partly known keeps its note even then,
  // because needsNone asks for null.
  return {
    type: 'table',
    heading: `Projelerde çalışılan süre (${formatMonth(month)})`,
    columns: [
      { key: 'company', label: 'Şirket', weight: 1.3 },
      { key: 'project', label: 'Proje', weight: 2 },
      { key: 'person', label: 'Personel kodu', weight: 1 },
      { key: 'minutes', label: 'Dakika', type: 'tamsayi', weight: 0.8 },
      { key: 'cost', label: 'Maliyet', type: 'para', weight: 1.2 },
    ],
    rows: times.map((sum) => ({
      company: names.get(sum.companyId),
      project: `${sum.projectCode} · ${sum.projectTitle}`,
      person: sum.personRef,
      minutes: sum.minutes,
      cost: partial(
        sum.costMinor,
        needsNone(sum) ? null : lackingAmounts(`${sum.projectCode} projesinde ${sum.personRef}`, sum.unknown),
      ),
    })),
  };
}

/**
 * Joins three things for each company and month: the stored sums, the runs that no longer hold,
 * and the people who worked on a project without a run. The last two don't change the amounts;
 * they turn them into partial ones with a note.
 */
async function wageTable({ ctx, companies }: Gathered): Promise<TableSection> {
  const names = namesOf(companies);
  const outdated = [];
  // One company after another, each awaited before the next begins. The setImmediate here is the
  // promise form, which resolves on a later turn of the event loop, so the walk through all months
  // need not hold the process in one stretch.
  for (const { id } of companies)
    outdated.push(...(await withPauses(outdatedRunsOfAllMonths(ctx.db, id), setImmediate)));
  // Company and month are joined into one text because a Map compares object keys by identity. The
  // lookup in the rows must build the key in exactly the same way.
  const outdatedIn = Map.groupBy(outdated, ({ run }) => `${run.companyId} ${run.periodKey}`);
  return {
    type: 'table',
    heading: 'Aylara göre kaydedilen Ar-Ge ücret teşvikleri',
    columns: [
      { key: 'company', label: 'Şirket', weight: 1.3 },
      { key: 'month', label: 'Ay', type: 'ay', weight: 0.8 },
      { key: 'people', label: 'Personel', type: 'tamsayi', weight: 0.7 },
      { key: 'withholding', label: 'Terkin edilecek vergi', type: 'para', weight: 1.3 },
      { key: 'premium', label: '05746 prim desteği', type: 'para', weight: 1.3 },
      { key: 'uncertain', label: 'Kesin olmayan', type: 'tamsayi', weight: 0.8 },
    ],
    rows: sumArgeRunsByMonth(ctx.db, [...names.keys()]).map((sum) => {
      // A month without outdated runs isn't in the map, so the empty list stands for "none" and
      // both the note and the count below work unchanged.
      const wrong = outdatedIn.get(`${sum.companyId} ${sum.periodKey}`) ?? [];
      const lacking = peopleWithoutRun(ctx.db, sum.companyId, sum.periodKey);
      // Each condition gives false or a sentence, and the filter removes the false ones. Reasons
      // are made unique first: five people with the same reason give "5 kişinin" and that reason
      // once.
      const notes = [
        wrong.length > 0 &&
          `${wrong.length} kişinin kayıtlı teşviki artık doğru değil. ${[...new Set(wrong.map(({ reason }) => reason))].join(' ')} Beyanı düzeltip ayı yeniden hesaplayın.`,
        lacking.length > 0 &&
          `Projede çalışan ${lacking.length} kişinin teşviki kaydedilmediği için toplamda yok: ${lacking.join(', ')}.`,
      ].filter((note) => note !== false);
      const month = `${formatMonth(sum.periodKey)} Ar-Ge ücret teşvikleri`;
      // Both amounts of a month carry the same note, as an outdated or absent run touches both.
      // The count of unknown amounts is used only when there is no such note. With one outdated
      // run and 2 unknown premiums, the premium cell therefore speaks of the outdated run alone.
      const amount = (minor: number | null, unknown: number): ReportCell =>
        partial(minor, notes.length ? `${month}: ${notes.join(' ')}` : lackingAmounts(month, unknown));
      // An outdated run stored as kesin is no longer certain, so it is added to the stored count;
      // outdated runs with another status are not added. With 2 uncertain in the sum and 3
      // outdated runs, one of them kesin, the cell shows 3.
      return {
        company: names.get(sum.companyId),
        month: sum.periodKey,
        people: sum.people,
        withholding: amount(sum.withholdingMinor, sum.withholdingUnknown),
        premium: amount(sum.premiumMinor, sum.premiumUnknown),
        uncertain: sum.uncertain + wrong.filter(({ run }) => run.resultStatus === 'kesin').length,
      };
    }),
  };
}

/** Payroll belongs to another module, which may be closed to the reader. */
function mayReadPayroll({ user, hasPermission }: ReportBuildContext): boolean {
  // Both are required: the module among the user's modules and the permission to read. The need is
  // noted only when access is given, so a refused reader leaves no noted need here.
  const allowed = user.modules.includes('uyum') && hasPermission('read');
  if (allowed) noteNeed('uyum');
  return allowed;
}

/**
 * For a reader without access to payroll the table keeps its heading and columns but has no rows;
 * no error is raised and the store isn't queried. The sum in each row is the stored headline,
 * never worked out anew.
 */
function payrollTable({ ctx, companies }: Gathered): TableSection {
  const companyIds = companies.map(({ id }) => id);
  const rows = mayReadPayroll(ctx)
    ? listPayrollCalculations(ctx.db, { companyIds, includeUnassigned: false, statuses: ['aktif'] })
    : [];
  // Holds a text by calculation id for those that are outdated. That text becomes the note on the
  // amount, and a calculation missing from the map shows its amount plain.
  const outdated = outdatedCalculations(ctx.db, rows);
  return {
    type: 'table',
    heading: 'Kayıtlı bordro hesapları',
    columns: [
      { key: 'company', label: 'Şirket', weight: 1.3 },
      { key: 'kind', label: 'Hesap', weight: 1.3 },
      { key: 'title', label: 'Ad', weight: 2 },
      { key: 'period', label: 'Dönem', weight: 1 },
      { key: 'amount', label: 'Ana sonuç', type: 'para', weight: 1.2 },
      { key: 'state', label: 'Yasal değerler', weight: 1 },
    ],
    rows: rows.map((row) => ({
      company: row.companyName,
      kind: PAYROLL_KIND_LABELS[row.kind],
      title: row.title,
      period: payrollPeriodText(row.period),
      amount: partial(row.headlineMinor, outdated.get(row.id) ?? null),
      state: row.unverified ? 'Doğrulanmalı' : 'Onaylı',
    })),
  };
}

/**
 * Follows the payroll table's rule: access is checked before the store is read, and a refusal
 * gives an empty table. A row is one incentive in one month of one company, so the note names the
 * month and the incentive together.
 */
function sgkTable({ ctx, companies }: Gathered): TableSection {
  const names = namesOf(companies);
  return {
    type: 'table',
    heading: 'Aylara göre kullanılan SGK teşvikleri',
    columns: [
      { key: 'company', label: 'Şirket', weight: 1.3 },
      { key: 'month', label: 'Ay', type: 'ay', weight: 0.8 },
      { key: 'incentive', label: 'Teşvik', weight: 2.4 },
      { key: 'people', label: 'Çalışan', type: 'tamsayi', weight: 0.7 },
      { key: 'support', label: 'Tahakkuk eden destek', type: 'para', weight: 1.3 },
    ],
    rows: (mayReadPayroll(ctx) ? sumSgkUsageByMonth(ctx.db, [...names.keys()]) : []).map((sum) => ({
      company: names.get(sum.companyId),
      month: sum.periodKey,
      incentive: incentiveName(sum.usedKey),
      people: sum.people,
      support: partial(
        sum.supportMinor,
        lackingAmounts(`${formatMonth(sum.periodKey)}, ${incentiveName(sum.usedKey)}`, sum.unknown),
      ),
    })),
  };
}

/** A table that tells by itself what to look at; of the others it is what their amounts note. */
type OwnSection = TableSection | { section: TableSection; warnings: readonly string[] };

/**
 * The Record type demands a builder for each member of DestekRaporEki, so a new member fails the
 * type check until it has one here. Callers must await the result, since wageTable returns a
 * promise, and must accept a bare table as well as one with its own warnings. In yasal-degerler an
 * empty lawYears spreads the number 0, which adds no property, so source appears only when there
 * are years.
 */
export const extraSections: Readonly<
  Record<DestekRaporEki, (gathered: Gathered) => OwnSection | Promise<OwnSection>>
> = {
  'ymm-kalemleri': ({ ctx, companies, today }) =>
    adviserItems.get()(
      ctx,
      companies.map(({ id }) => id),
      today,
    ),
  // Takes no companies, because the catalogue is the same for all of them.
  cagrilar: ({ ctx, today }) => callsTable(ctx.db, today),
  'personel-zaman': timesTable,
  'ucret-tesvikleri': wageTable,
  'bordro-hesaplari': payrollTable,
  'sgk-tesvikleri': sgkTable,
  'yasal-degerler': ({ legalValues, lawYears }) => ({
    ...textTable(
      'Geçerli yasal değerler',
      { Parametre: 2.4, Değer: 0.8, 'Yürürlük başlangıcı': 1, Durum: 0.9, Dayanak: 2.6 },
      legalValues.map(({ version: { code, name, value, validFrom, status, basis }, years }) => [
        years.length ? `${name ?? code} (${years.join(', ')})` : (name ?? code),
        usedParameterText({ code, value }),
        formatDate(validFrom),
        status === 'ONAYLI' ? 'Onaylı' : 'Doğrulanmalı',
        basis,
      ]),
    ),
    ...(lawYears.length && { source: `YMM dosyalarının yıllarındaki değerler: ${lawYears.join(', ')}` }),
  }),
  'kaynak-izi': ({ trace }) =>
    textTable(
      'Bölümlerin kaynağı',
      { 'Kaynak rapor': 1.4, Bölüm: 2.4, Durum: 1, Satır: 0.5 },
      trace.map(({ source, section, state, rows }) => [
        reportRegistry.get(source)?.title ?? source,
        section.replace('…', ''),
        TRACE_STATES[state],
        rows,
      ]),
    ),
};
