// What the reports of startup and export records share.
import type { ParamUseDto } from '#shared/contracts/tesvik/girisim/view.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { sirketBulunamadi } from '#shared/errors/zv-error.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import type { ReportCell, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { PARAMETER_USE_LABELS } from '#shared/tesvik/arge/parameters.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import { nextStepsSection } from '../../rapor/assessment/next-steps.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { textTable } from '../../rapor/definitions/report-parts.ts';
import { companyIdsInReach } from '../../router/context.ts';
import type { ViewOptions } from './summary.ts';

/**
 * Doubles as the options of the view builders, so every view in a report covers the same companies
 * on the same day.
 */
interface ReportScope extends ViewOptions {
  subject: string;
  /** Whose a record is; none where the report is of one company. */
  ownerOf(record: { companyId: string }): string | null;
}

/** Whose active records a report holds, and how it names them. */
export function reportScope(params: ReportParams, ctx: ReportBuildContext): ReportScope {
  const companyId = textParam(params, COMPANY_PARAM.key);
  // Companies are listed only where none was chosen. With a chosen company the list, and so the
  // map of names, stays empty.
  const companies = companyId ? [] : listCompanies(ctx.db, { companyIds: companyIdsInReach(ctx) });
  const companyIds = companyId ? [companyId] : companies.map(({ id }) => id);
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  // Runs before the chosen company is looked up and before the scope is handed out, so no view
  // reads records of a company that the user may not see.
  for (const id of companyIds) ctx.assertCompanyAccess(id);
  const company = companyId ? getCompany(ctx.db, companyId) : null;
  if (companyId && !company) throw sirketBulunamadi();
  return {
    companyIds,
    includeArchived: false,
    today: localDateIso(ctx.now),
    subject: company?.name ?? everyCompanyText(ctx),
    // Names an owner only where more than one company is covered. For a chosen company, or a user
    // with a single company in reach, it gives null, and tables go without the company column.
    ownerOf: (record) => (names.size > 1 && names.get(record.companyId)) || null,
  };
}

/**
 * A column without a type is taken as text and gets more width unless it brings its own weight.
 */
type Column<Row> = readonly [
  label: string,
  read: (row: Row) => ReportCell | undefined,
  type?: 'para' | 'tarih' | 'yuzde',
  weight?: number,
];

/** A table of records, with their owners where there are several; one without any record is left out. */
export function recordTable<Row>(
  heading: string,
  rows: readonly Row[],
  ownerOf: (row: Row) => string | null,
  recordColumns: readonly Column<Row>[],
): ReportSection[] {
  // An empty list of sections, so that callers can spread the result without asking whether there
  // were rows.
  if (!rows.length) return [];
  // One row with an owner is enough to add the company column for the whole table.
  const columns: readonly Column<Row>[] = rows.some(ownerOf)
    ? [['Şirket', ownerOf], ...recordColumns]
    : recordColumns;
  // Cells are tied to columns by position: c0, c1 and so on. Headers and rows must both be made
  // from this same array, since the company column shifts the numbers by one. A value that is
  // undefined becomes null, an empty cell.
  return [
    {
      type: 'table',
      heading,
      columns: columns.map(([label, , type, weight = type ? 1 : 1.6], index) => ({
        key: `c${index}`,
        label,
        weight,
        ...(type && { type }),
      })),
      rows: rows.map((row) =>
        Object.fromEntries(columns.map(([, read], index) => [`c${index}`, read(row) ?? null])),
      ),
    },
  ];
}

export const cellOf = (figure: FigureDto | null | undefined): ReportCell =>
  figure ? figureCell(figure) : null;

/**
 * One line per step, with the name repeated: a record with three steps fills three lines, one
 * without steps fills none.
 */
export function stepsTable(records: readonly { name: string; steps: readonly string[] }[]): ReportSection[] {
  const rows = records.flatMap(({ name, steps }) => steps.map((step) => [name, step]));
  return rows.length ? [textTable('Hesap adımları', { Kayıt: 1, Adım: 3 }, rows)] : [];
}

/**
 * Equal messages are shown once, and without any message there is no box.
 */
const noticeBox = (level: 'kritik' | 'uyari', title: string, messages: readonly string[]): ReportSection[] =>
  messages.length ? [{ type: 'warning', level, title, messages: [...new Set(messages)] }] : [];

interface Told {
  /** Where the records stand, in a report that speaks of several screens. */
  path?: string;
  /**
   * The names serve to find the record inside a sentence, so they have to be written as the
   * sentences write them.
   */
  records?: readonly { name: string; id: string; sekme?: string }[];
  headline: string;
  attention: readonly string[];
  /**
   * How many entries at the start of attention are critical. The list must therefore hold the
   * critical ones first.
   */
  criticalCount: number;
  next: readonly string[];
  params: readonly ParamUseDto[];
}

/** Each sentence leads to the record that it names, or at least to its screen. */
const placesOf = (views: readonly Told[]): ReportDocument['places'] =>
  Object.fromEntries(
    views.flatMap(({ path = '', records = [], attention, next }) =>
      (attention.length ? [...attention, ...next] : []).map((text) => {
        // A sentence names a record by its name followed by a colon or an opening bracket. The
        // first record that fits is taken.
        const record = records.find(({ name }) => text.includes(`${name}: `) || text.includes(`${name} (`));
        const { id: kayit, sekme } = record ?? {};
        // Without a matching record only the path is left, which opens the screen itself. The
        // record and its tab are added only where they are known.
        return [text, { rota: path, parametreler: { ...(kayit && { kayit }), ...(sekme && { sekme }) } }];
      }),
    ),
  );

/** The records' tables between what to watch and what to do. */
export function tellViews(
  views: readonly Told[],
  { code, title, subject, today }: { code: string; title: string; subject: string; today: string },
  tables: readonly ReportSection[],
): ReportDocument {
  // With five sentences and a critical count of 2, the first two go into the critical box and the
  // other three into the next one. This is done per view, before the lists are joined.
  const critical = views.flatMap((view) => view.attention.slice(0, view.criticalCount));
  const other = views.flatMap((view) => view.attention.slice(view.criticalCount));
  // What is said of no record yet stands only in a report without any.
  const withRecords = views.filter(({ records }) => records?.length);
  // Once any view has records, the next steps come only from views that have some. If none has,
  // all of them are asked, so that the report still says how to begin.
  const asking = withRecords.length ? withRecords : views;
  // Years of one report may rest on different versions of a value.
  const uses = new Map(
    views.flatMap(({ params }) => params).map((use) => [`${use.code} ${use.validFrom}`, use]),
  );
  // The summary joins the headlines of all views, also of those without records, while places are
  // built from views with records and only if some view has a path. A legal value used by several
  // views under one code and start date is listed once; another start date gives it a second line.
  return {
    code,
    title,
    scope: [
      { label: 'Kapsam', value: subject },
      { label: 'Tarih', value: formatDate(today) },
    ],
    sections: [
      { type: 'paragraph', heading: 'Özet', text: views.map(({ headline }) => headline).join(' ') },
      ...noticeBox('kritik', 'Hemen bakılacaklar', critical),
      ...noticeBox('uyari', 'Dikkat edilecekler', other),
      ...tables,
      ...(uses.size
        ? [
            textTable(
              'Kullanılan yasal değerler',
              { Parametre: 2, Değer: 1, 'Yürürlük başlangıcı': 1, Durum: 1, Dayanak: 3 },
              [...uses.values()].map((use) => [
                use.label,
                use.value && usedParameterText({ code: use.code, value: use.value }),
                use.validFrom && formatDate(use.validFrom),
                PARAMETER_USE_LABELS[use.status],
                use.basis,
              ]),
            ),
          ]
        : []),
      nextStepsSection([...new Set(asking.flatMap(({ next }) => next))]),
    ],
    ...(views.some(({ path }) => path) && { places: placesOf(withRecords) }),
    footnotes: [
      'Ön değerlendirmedir; beyanname, muhasebe kaydı ya da kuruma bildirim oluşturmaz. Yasal değerler Parametreler defterinden okunur.',
    ],
  };
}
