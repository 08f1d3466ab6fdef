// Gathers a support report: sections of the reports that the incentive modules offer, and some of its own.
import { setImmediate } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ParameterVersion } from '#shared/parametre/versions.ts';
import type { ReportDocument, ReportSection, TableSection, WarningSection } from '#shared/rapor/document.ts';
import { normalizeReportParams } from '#shared/rapor/normalize-params.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import {
  type DestekRaporEki,
  type DestekRaporKaynagi,
  type DestekRaporTanimi,
  destekRaporCode,
} from '#shared/tesvik/destek/raporlar.ts';
import { formatDate } from '#shared/text/dates.ts';
import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';
import type { CompanyRow } from '../../../db/stores/sirket/companies.ts';
import type { ReportBuildContext } from '../../../rapor/definitions/build-context.ts';
import {
  type ReportDefinition,
  reportLockedReason,
  reportRegistry,
} from '../../../rapor/definitions/registry.ts';
import { adviserLawDays, extraSections, legalValuesOf } from './extras.ts';
import { companyScope, reportCompanies } from './support-report.ts';
import type { TraceEntry } from './trace.ts';

export const MONTH_PARAM = 'ay';
const YEAR_PARAM = 'yil';

/**
 * The trace tells, for each wanted section, where it came from, whether it was taken and with how
 * many rows, also for sections that the document leaves out.
 */
export interface BuiltDestekRapor {
  document: ReportDocument;
  trace: TraceEntry[];
  parameterRefs: ParameterVersion[];
}

interface Taken {
  sections: ReportSection[];
  warnings: WarningSection[];
  trace: TraceEntry[];
  /** The sections without a record, as the report names them. */
  empty: string[];
}

/**
 * Zero means "no record" to the rest of the code. Only tables and key-value lists can be empty;
 * any other section counts as one.
 */
const rowsOf = (section: ReportSection): number => {
  if (section.type === 'table') return section.rows.length;
  return section.type === 'keyValue' ? section.items.length : 1;
};

/**
 * A wanted heading that ends in '…' stands for every heading with that beginning: "Giderler…"
 * takes "Giderler 2023" and "Giderler 2024", while "Giderler" takes only itself.
 */
const startsOrIs = (heading: string, wanted: string) =>
  wanted.endsWith('…') ? heading.startsWith(wanted.slice(0, -1)) : heading === wanted;

const NEXT_STEPS = 'Sonraki adımlar';

/**
 * The table or list of next steps is advice and no record, so it is kept out although its type
 * would fit.
 */
const isData = ({ type, heading }: { type: string; heading?: string }) =>
  (type === 'table' || type === 'keyValue') && heading !== NEXT_STEPS;

interface Asked {
  companies: readonly CompanyRow[];
  /** Of the advisers' files: a source that tells of one year is asked for each; without any it chooses. */
  years: readonly number[];
  params: ReportParams;
}

/** The source's own documents: one of all companies, or one for each where the source takes only one. */
async function documentsOf(
  definition: ReportDefinition,
  { companies, years, params }: Asked,
  ctx: ReportBuildContext,
): Promise<{ company: CompanyRow | null; document: ReportDocument }[]> {
  const specs = definition.params ?? [];
  const takes = (wanted: string) => specs.some(({ key }) => key === wanted);
  const ofCompany = specs.find(({ key }) => key === COMPANY_PARAM.key);
  const month = textParam(params, MONTH_PARAM);
  // Only parameters that the source declares are handed on; the month is left out for a source
  // that doesn't know it.
  const shared = { ...(month && takes(MONTH_PARAM) && { [MONTH_PARAM]: month }) };
  // The single empty object makes the loop below run once without a year. An empty array would
  // build no document at all.
  const ofYears =
    years.length && takes(YEAR_PARAM) ? years.map((year) => ({ [YEAR_PARAM]: `${year}` })) : [{}];
  // A source that requires a company is built once for each. Any other is built once for the
  // report's own choice, with company null, so its sections later get no company name.
  const subjects = ofCompany?.required
    ? companies.map((company) => ({ company, id: company.id }))
    : [{ company: null, id: textParam(params, COMPANY_PARAM.key) }];
  const documents = [];
  // Three companies and two years make six builds, one after the other, in the order of companies
  // and then years.
  for (const { company, id } of subjects)
    for (const year of ofYears) {
      // Gives the event loop a turn before each build, so that a long row of builds doesn't hold
      // up everything else in the process.
      await setImmediate();
      const chosen = { ...shared, ...year, ...(ofCompany && id && { [ofCompany.key]: id }) };
      const document = await definition.build(normalizeReportParams(specs, chosen, { today: ctx.now }), ctx);
      documents.push({ company, document });
    }
  return documents;
}

/**
 * The same key is used for the column and for the cell added to each row; they must stay equal or
 * the column would be blank.
 */
const COMPANY_COLUMN = { key: 'raporSirketi', label: 'Şirket', weight: 1.3 } as const;

interface Part {
  company: CompanyRow | null;
  section: ReportSection;
}

/** Tables of the same heading become one that names the company of each row. What doesn't change with the year stands there once. */
function joinCompanies(all: readonly Part[]): ReportSection[] {
  // Company and section are compared by content and the first of equals is kept. A table that
  // comes out the same for 2023 and 2024 stands once, but equal tables of two companies both stay,
  // because the company differs.
  const parts = all.filter(
    (part, index) => all.findIndex((other) => isDeepStrictEqual(other, part)) === index,
  );
  const filled = parts.filter(({ section }) => rowsOf(section) > 0);
  const [first] = filled;
  // Nothing but empty parts gives no section; takeFrom then counts zero rows and records
  // 'kayit_yok'.
  if (!first) return [];
  // A lone part goes through untouched, with its totals. If three companies were asked and only
  // one has rows, it still takes the longer way, so that its table names the company.
  if (filled.length === 1 && parts.length === 1) return [first.section];
  const tables = filled.flatMap(({ company, section }) =>
    section.type === 'table' ? [{ company, section }] : [],
  );
  const others = filled.filter(({ section }) => section.type !== 'table');
  // The first table lends its heading and columns, and the rows of all follow, so tables of one
  // heading must share their column keys. Totals are dropped, because those of the first table
  // would cover only its own rows.
  const [table] = tables;
  const joined: TableSection[] = table
    ? [
        {
          ...table.section,
          columns: [...(table.company ? [COMPANY_COLUMN] : []), ...table.section.columns],
          rows: tables.flatMap(({ company, section }) =>
            section.rows.map((row) => ({ ...row, ...(company && { [COMPANY_COLUMN.key]: company.name }) })),
          ),
          totals: undefined,
        },
      ]
    : [];
  // Sections other than tables can't be merged; they stay apart and carry the company's name in
  // the heading.
  return [
    ...joined,
    ...others.map(({ company, section }) => ({
      ...section,
      ...('heading' in section && company && { heading: `${company.name}: ${section.heading}` }),
    })),
  ];
}

/**
 * Puts a paragraph with the reason in the place of the source's sections and marks each expected
 * heading in the trace. `empty` stays empty: a source that couldn't be read must not be listed as
 * one without records.
 */
const awaited = (source: DestekRaporKaynagi, state: TraceEntry['state'], text: string): Taken => {
  const headings = source.basliklar.length ? source.basliklar : [source.ad];
  return {
    sections: [{ type: 'paragraph', heading: source.ad, text }],
    warnings: [],
    trace: headings.map((section) => ({ source: source.code, section, state, rows: 0 })),
    empty: [],
  };
};

async function takeFrom(source: DestekRaporKaynagi, asked: Asked, ctx: ReportBuildContext): Promise<Taken> {
  const { companies } = asked;
  const definition = reportRegistry.get(source.code);
  if (!definition) return awaited(source, 'bilgi_bekleniyor', BILGI_BEKLENIYOR);
  // Asked before any document is built, so a report that is locked for this user is never
  // computed; the reason becomes the text of the section.
  const locked = reportLockedReason(definition, ctx.user);
  if (locked) return awaited(source, 'yetki_yok', locked);

  let documents: Awaited<ReturnType<typeof documentsOf>>;
  try {
    documents = await documentsOf(definition, asked, ctx);
  } catch (error) {
    // A source that lacks something says what; the other sections stand without it.
    if (!(error instanceof ZvError) || error.code !== 'DOGRULAMA') throw error;
    // Only a validation error is turned into text; anything else ends the whole report. One
    // failing company or year replaces the source as a whole, including documents already built
    // for others.
    return awaited(source, 'hazirlanamadi', error.message);
  }
  const parts = documents.flatMap(({ company, document }) =>
    document.sections.map((section) => ({ company, section })),
  );
  const data = parts.flatMap(({ company, section }) =>
    'heading' in section && section.heading && isData(section)
      ? [{ company, section, heading: section.heading }]
      : [],
  );
  // Headings stand in the order in which they first appear across companies and years, which is
  // also the order of the sections when the source names none.
  const headings = [...new Set(data.map(({ heading }) => heading))];
  // A source without any data still stands in the report, by its name.
  const everything = headings.length ? headings : [source.ad];
  const wanted = source.basliklar.length ? source.basliklar : everything;
  // One name with '…' can match several headings. Each is joined by itself, so "Giderler 2023" and
  // "Giderler 2024" stay two sections under one name.
  const taken = wanted.map((name) => ({
    name,
    sections: headings
      .filter((heading) => startsOrIs(heading, name))
      .flatMap((heading) => joinCompanies(data.filter((part) => part.heading === heading))),
  }));
  // One entry for each wanted name, not for each section: sections of 3 and 2 rows under one name
  // give 'alindi' with 5.
  const trace = taken.map(({ name, sections }): TraceEntry => {
    const rows = sections.reduce((sum, section) => sum + rowsOf(section), 0);
    return { source: source.code, section: name, state: rows ? 'alindi' : 'kayit_yok', rows };
  });
  // The years are read from the scope of the built documents, so a year that the source chose by
  // itself is found too.
  const years = documents.flatMap(({ document }) =>
    document.scope.flatMap(({ label, value }) => (label === 'Yıl' ? value : [])),
  );
  // A period that another year has isn't missing altogether.
  const ofYears = years.length ? ` (${[...new Set(years)].sort().join(', ')})` : '';
  // Warnings come from all parts, also of headings that weren't wanted, but those of level 'bilgi'
  // are left out. The company is named only when the report has several. In `empty` the '…' gives
  // way to the years: "Giderler…" becomes "Giderler (2023, 2024)", or plain "Giderler" when no
  // year is known.
  return {
    sections: taken.flatMap(({ sections }) => sections),
    warnings: parts.flatMap(({ company, section }) =>
      section.type === 'warning' && section.level !== 'bilgi'
        ? [
            {
              ...section,
              messages: section.messages.map((text) =>
                companies.length > 1 && company ? `${company.name}: ${text}` : text,
              ),
            },
          ]
        : [],
    ),
    trace,
    empty: trace.flatMap(({ section, state }) =>
      state === 'kayit_yok' ? section.replace('…', ofYears) : [],
    ),
  };
}

/** What the report's own tables note of an amount that isn't the whole one. */
const notesOf = ({ rows }: TableSection, companies: readonly CompanyRow[]): string[] =>
  rows.flatMap((row) =>
    Object.values(row).flatMap((cell) => {
      // Cells can be plain values or null; only an object with a note has something to tell.
      if (!cell || typeof cell !== 'object' || !cell.note) return [];
      return companies.length > 1 ? `${row.company}: ${cell.note}` : cell.note;
    }),
  );

/** Each warning once, the worst first. */
function joinWarnings(warnings: readonly WarningSection[]): WarningSection[] {
  // Equal texts are merged within one level only. The titles of the incoming sections are lost,
  // since the two sections below bring their own.
  const messages = (level: WarningSection['level']) => [
    ...new Set(warnings.flatMap((warning) => (warning.level === level ? warning.messages : []))),
  ];
  return [
    { type: 'warning', level: 'kritik', title: 'Hemen bakılacaklar', messages: messages('kritik') } as const,
    { type: 'warning', level: 'uyari', title: 'Dikkat edilecekler', messages: messages('uyari') } as const,
  ].filter((section) => section.messages.length);
}

export async function buildDestekRapor(
  definition: DestekRaporTanimi,
  params: ReportParams,
  ctx: ReportBuildContext,
): Promise<BuiltDestekRapor> {
  const { kind, title, sinir, kaynaklar, ekler, parametreler } = definition;
  const month = textParam(params, MONTH_PARAM);
  const companies = reportCompanies(ctx, params);
  const today = localDateIso(ctx.now);
  // The files are read only when the report includes 'ymm-kalemleri'. Otherwise the years stay
  // empty and each source picks its own.
  const files = ekler.includes('ymm-kalemleri')
    ? adviserLawDays.get()(
        ctx.db,
        companies.map(({ id }) => id),
      )
    : [];
  const years = [...new Set(files.map(({ year }) => year))].sort();
  const taken: Taken[] = [];
  // Sources are read one after the other, and their order in the definition is the order of their
  // sections in the report.
  for (const source of kaynaklar) taken.push(await takeFrom(source, { companies, years, params }, ctx));
  const trace = taken.flatMap((part) => part.trace);
  const legalValues = legalValuesOf(ctx.db, parametreler, files, today);
  // What each extra section gets. It is put together after the sources because it carries their
  // trace. Without a chosen month the current one is used, "2024-05" for 2024-05-17; the sources
  // don't get this fallback, as they read the month from `params`.
  const gathered = {
    ctx,
    companies,
    today,
    month: month ?? today.slice(0, 7),
    legalValues,
    lawYears: years,
    trace,
  };
  const own: { name: DestekRaporEki; section: TableSection; warnings: readonly string[] }[] = [];
  for (const name of ekler) {
    // An extra section returns either a bare table, whose warnings are then gathered from the
    // notes in its cells, or an object that brings section and warnings itself.
    const made = await extraSections[name](gathered);
    own.push({
      name,
      ...('section' in made ? made : { section: made, warnings: notesOf(made, companies) }),
    });
  }
  // Names of sections without rows, from the sources and from the report's own; they end up in one
  // closing paragraph, which is left out when there are none.
  const empty = [
    ...taken.flatMap((part) => part.empty),
    ...own.flatMap(({ section }) =>
      rowsOf(section) || !('heading' in section) ? [] : (section.heading ?? []),
    ),
  ];
  // Warnings come first, then the sources' sections, then the report's own. Warnings of its own
  // sections all count as 'uyari' and are merged with equal ones from the sources.
  return {
    document: {
      code: destekRaporCode(kind),
      title: `Destek raporu: ${title}`,
      scope: [companyScope(companies), { label: 'Tarih', value: formatDate(today) }],
      sections: [
        ...joinWarnings([
          ...taken.flatMap(({ warnings }) => warnings),
          { type: 'warning', level: 'uyari', messages: own.flatMap(({ warnings }) => warnings) },
        ]),
        ...taken.flatMap(({ sections }) => sections),
        ...own.flatMap(({ section }) => (rowsOf(section) ? [section] : [])),
        ...(empty.length
          ? [{ type: 'paragraph', heading: 'Kaydı olmayan bölümler', text: `${empty.join(', ')}.` } as const]
          : []),
      ],
      footnotes: [sinir, 'Modüllerin kayıtlı sonuçlarından derlendi; hesap yeniden yapılmadı.'],
    },
    trace: [
      ...trace,
      ...own.map(({ name, section }): TraceEntry => {
        // An own section without rows is missing from the document but still gets its entry here,
        // and the 'ek:' prefix tells it from a source's code.
        const rows = rowsOf(section);
        return {
          source: `ek:${name}`,
          section: ('heading' in section && section.heading) || name,
          state: rows ? 'alindi' : 'kayit_yok',
          rows,
        };
      }),
    ],
    parameterRefs: legalValues.map(({ version }) => version),
  };
}
