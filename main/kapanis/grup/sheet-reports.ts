/*
 * Builds the definitions of two group reports, one on debts between companies and one on their
 * management balance sheets. A shared factory resolves the optional company and the optional
 * group, puts the cover first and then asks the report's own function for its sections. The
 * company narrows the lists of records, while the group drives the set-off or the consolidated
 * view, which is left out when no group is chosen. Records and computed figures come from
 * sheets.ts on each build; here they are only laid out as tables and key-value blocks.
 */
import type { ManagementConsolidated, SheetDetail } from '#shared/contracts/kapanis/grup.ts';
import { consolidatedRows } from '#shared/kapanis/grup/consolidated-rows.ts';
import { SECTION_KEYS, SECTION_LABELS, sectionKeyOf } from '#shared/kapanis/grup/layouts.ts';
import {
  INTERCOMPANY_STATUS_LABELS,
  SIRKETLER_ARASI_REPORT_CODE,
  YONETIM_BILANCOSU_REPORT_CODE,
} from '#shared/kapanis/grup/names.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companiesByCodes, screenCover, screenDocument } from '../../rapor/screens/screen-document.ts';
import { requireCompanies } from './records.ts';
import { companiesParam, GROUP_REPORT, moneyColumn, warningsOf } from './report-parts.ts';
import {
  intercompanyList,
  intercompanyMatch,
  managementConsolidated,
  managementSheetList,
} from './sheets.ts';

/**
 * What a section builder learns of the user's choice. The company and the group are separate
 * inputs and aren't compared here, so the group needn't contain the company.
 */
interface Subject {
  companyId: string | undefined;
  /** Of the companies that are taken together; may be none. */
  groupIds: string[];
  /** Notes, too, that the report shows this company. */
  nameOf(companyId: string): string;
}

/** A report on the records of one company or of all, with a part on a chosen group. */
const groupReport = (
  {
    source,
    params,
    ...report
  }: Pick<ReportDefinition, 'code' | 'title' | 'description' | 'params' | 'spansCompanies'> & {
    /**
     * Ends up on the cover alone: it is taken out of the rest object, so it doesn't become a
     * property of the definition.
     */
    source: string;
  },
  sections: (subject: Subject, ctx: ReportBuildContext, params: ReportParams) => ReportSection[],
): ReportDefinition => ({
  ...GROUP_REPORT,
  ...report,
  restsOnRecords: true,
  params: [{ ...COMPANY_PARAM, required: false }, ...(params ?? [])],
  build(values, ctx) {
    const companyId = textParam(values, COMPANY_PARAM.key) ?? undefined;
    // Without a chosen company an empty list is asked for, company stays undefined, and the scope
    // line falls back to the text for all companies.
    const [company] = requireCompanies(ctx, companyId ? [companyId] : []);
    const groupIds = companiesByCodes(ctx, values.sirketler, report.title).map(({ id }) => id);
    // Names go through requireCompanies rather than a plain lookup, so that a company that appears
    // only as the other side of a debt is noted as well.
    const nameOf = (id: string) => requireCompanies(ctx, [id])[0]?.name ?? '';
    return screenDocument({
      code: report.code,
      title: report.title,
      scope: [{ label: 'Şirket', value: company?.name ?? everyCompanyText(ctx) }],
      sections: [
        screenCover(ctx, {
          company,
          period: 'Tüm kayıtlar',
          run: 'Analiz çalıştırmasına bağlı değildir.',
          source,
        }),
        ...sections({ companyId, groupIds, nameOf }, ctx, values),
      ],
    });
  },
});

export const intercompanyReport = groupReport(
  {
    code: SIRKETLER_ARASI_REPORT_CODE,
    title: 'Şirketler Arası Hesap raporu',
    description:
      'Grup şirketleri arasındaki alacak ve borç kayıtları; isteğe bağlı olarak seçilen şirketlerin mahsup kontrolü (mahsup edilen ve edilmeyen kayıtlar).',
    params: [
      { key: 'arsiv', label: 'Arşivdeki kayıtları da listele', type: 'evetHayir', defaultValue: false },
      companiesParam('Mahsup kontrolü şirketleri (isteğe bağlı)'),
    ],
    source: 'Şirketler arası hesap kayıtları',
    spansCompanies: true,
  },
  ({ companyId, groupIds, nameOf }, ctx, params) => {
    // The list of records and the list of outcomes share six columns and differ in the seventh,
    // whose heading and text the caller gives. The amount carries the entry's own currency; the
    // book value is passed as a bare minor-unit number.
    const table = (
      heading: string,
      last: string,
      entries: ReturnType<typeof intercompanyList>,
      lastOf: (entry: (typeof entries)[number]) => string | undefined,
    ): ReportSection => ({
      type: 'table',
      heading,
      columns: [
        { key: 'date', label: 'Tarih', type: 'tarih' },
        { key: 'creditor', label: 'Alacaklı' },
        { key: 'debtor', label: 'Borçlu' },
        { key: 'reference', label: 'Referans' },
        moneyColumn('amount', 'Tutar'),
        moneyColumn('book', 'TL defter değeri'),
        { key: 'last', label: last, weight: 2 },
      ],
      rows: entries.map((entry) => ({
        date: entry.entryDate,
        creditor: nameOf(entry.creditorCompanyId),
        debtor: nameOf(entry.debtorCompanyId),
        reference: entry.reference,
        amount: { value: entry.amountMinor, currency: entry.currency },
        book: entry.bookValueMinor,
        last: lastOf(entry),
      })),
    });
    // The company filter and the archive switch act on this table alone. Comparing with true makes
    // a missing parameter count as off.
    const records = table(
      'Kayıtlar',
      'Durum',
      intercompanyList(ctx, { companyId, includeArchived: params.arsiv === true }),
      ({ status }) => INTERCOMPANY_STATUS_LABELS[status],
    );
    if (!groupIds.length) return [records];
    const { matched, unmatched, elimination, sheetDates } = intercompanyMatch(ctx, groupIds);
    // One lookup by entry id then tells the outcome, whichever list the entry came from. Later
    // pairs replace earlier ones, so an id in both lists would show the unmatched message.
    const outcomes = new Map([
      ...matched.map(({ entryId }) => [entryId, 'Mahsup edildi.'] as const),
      ...unmatched.map(({ entryId, message }) => [entryId, message] as const),
    ]);
    // The outcome table reads the entries again, with archived ones and without the company
    // filter, because the match judges archived entries too. Reusing the first list would lose
    // rows whenever the switch is off or a single company is chosen.
    return [
      records,
      {
        type: 'keyValue',
        heading: 'Mahsup kontrolü',
        items: [
          ...sheetDates.map(({ name, sheetDate }) => ({
            label: `${name} bilanço tarihi`,
            value: sheetDate ? formatDate(sheetDate) : 'Bilanço yok',
          })),
          { label: 'Mahsup edilecek tutar', type: 'para', value: figureCell(elimination) },
        ],
      },
      table(
        'Mahsup edilen ve edilmeyen kayıtlar',
        'Sonuç',
        intercompanyList(ctx, { includeArchived: true }).filter(({ id }) => outcomes.has(id)),
        ({ id }) => outcomes.get(id),
      ),
    ];
  },
);

/**
 * Within each section the indented items come first and the bold total closes it; a section
 * without items still gets its total row. Totals are taken from the sheet's detail, not added up
 * from the rows.
 */
const sheetSections = (
  { sheetDate, layoutName, items, totals, issues }: SheetDetail,
  company: string,
): ReportSection[] => [
  {
    type: 'table',
    heading: `${company} · ${formatDate(sheetDate)} · ${layoutName}`,
    columns: [{ key: 'label', label: 'Kalem', weight: 3 }, moneyColumn('amount', 'Tutar')],
    rows: SECTION_KEYS.flatMap((key) => [
      ...items
        .filter((item) => sectionKeyOf(item) === key)
        .map(({ label, amount }) => ({ label: { value: label, indent: 1 }, amount: figureCell(amount) })),
      {
        label: { value: SECTION_LABELS[key], bold: true },
        amount: { ...figureCell(totals[key].figure), bold: true },
      },
    ]),
  },
  ...warningsOf(issues),
];

/**
 * Company columns are keyed by position, c0, c1 and so on, and a row's figures are placed by the
 * same positions. So perCompany has to keep the order of view.companies, or amounts would land
 * under another company's name. A missing figure is passed on as it is and not turned into zero.
 */
const consolidatedSections = (view: ManagementConsolidated): ReportSection[] => [
  {
    type: 'table',
    heading: 'Konsolide görünüm',
    columns: [
      { key: 'label', label: 'Kalem', weight: 3 },
      ...view.companies.map(({ name }, index) => moneyColumn(`c${index}`, name)),
      moneyColumn('all', 'Toplam'),
    ],
    rows: consolidatedRows(view).map(({ label, isTotal: bold, perCompany, consolidated }) => ({
      label: { value: label, bold },
      ...Object.fromEntries(perCompany.map((figure, index) => [`c${index}`, figure && figureCell(figure)])),
      all: { ...figureCell(consolidated), bold: true },
    })),
  },
  {
    type: 'keyValue',
    heading: 'Şirketler arası mahsup',
    items: [
      {
        label: `Mahsup edilen (${formatInteger(view.intercompany.matchedCount)} kayıt)`,
        type: 'para',
        value: figureCell(view.intercompany.elimination),
      },
      {
        label: 'Mahsup sonrası dönen varlıklar',
        type: 'para',
        value: figureCell(view.intercompany.netCurrentAssets),
      },
      {
        label: 'Mahsup sonrası kısa vadeli yabancı kaynaklar',
        type: 'para',
        value: figureCell(view.intercompany.netShortLiabilities),
      },
    ],
  },
  ...warningsOf(view.warnings),
];

/**
 * The summary and the table of each sheet follow the company filter, whereas the consolidated part
 * reads the group's sheets by itself. With company A chosen and a group of B and C, the report
 * shows A's sheets and then the consolidation of B and C.
 */
export const managementReport = groupReport(
  {
    code: YONETIM_BILANCOSU_REPORT_CODE,
    title: 'Yönetim Bilançosu raporu',
    description:
      'Yönetim bilançolarının özetleri ve her bilançonun kalem düzenindeki tablosu; isteğe bağlı konsolide görünüm ve şirketler arası mahsup.',
    params: [companiesParam('Konsolide görünüm şirketleri (isteğe bağlı)')],
    source: 'Elle girilen yönetim bilançoları',
  },
  ({ companyId, groupIds, nameOf }, ctx) => {
    const sheets = managementSheetList(ctx, { companyId, includeArchived: false });
    return [
      {
        type: 'table',
        heading: 'Bilançolar',
        columns: [
          { key: 'company', label: 'Şirket', weight: 2 },
          { key: 'date', label: 'Tarih', type: 'tarih' },
          ...SECTION_KEYS.map((key) => moneyColumn(key, SECTION_LABELS[key])),
        ],
        rows: sheets.map(({ companyId: id, sheetDate, totals }) => ({
          company: nameOf(id),
          date: sheetDate,
          ...Object.fromEntries(SECTION_KEYS.map((key) => [key, figureCell(totals[key].figure)])),
        })),
      },
      ...sheets.flatMap((sheet) => sheetSections(sheet, nameOf(sheet.companyId))),
      ...(groupIds.length ? consolidatedSections(managementConsolidated(ctx, groupIds)) : []),
    ];
  },
);
