/*
 * Builds the customer file report: warnings first, then a list of customers, then a card and
 * record tables per customer, and a closing notice. The build function selects and sorts the
 * customers, checks access to their companies, and marks titles when several companies are
 * involved. What it passes on after that is the marked rows, so headings, list and scope agree.
 * Figures come from the shared credit functions and from toLimit and toFinancial, which the
 * handlers use too, so screen and report rest on the same calculation.
 */
import {
  INTELLIGENCE_NOTICE,
  LIMIT_STATE_LABELS,
  limitName,
  MUSTERI_DECISION_LABELS,
  MUSTERI_DEPARTMENT_LABELS,
  MUSTERI_ENTRY_KIND_LABELS,
  MUSTERI_STATUS_LABELS,
} from '#shared/musteri/dosya/codes.ts';
import { companyAgeFigure, creditFigures, kkbUtilizationFigure } from '#shared/musteri/dosya/credit.ts';
import { MUSTERI_DOSYA_REPORT_CODE } from '#shared/rapor/codes.ts';
import type {
  KeyValueSection,
  ReportDocument,
  ReportSection,
  TableSection,
  WarningSection,
} from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatInteger } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { listCustomerEntries } from '../../db/stores/musteri/customer-entries.ts';
import { listCustomerFinancials } from '../../db/stores/musteri/customer-financials.ts';
import { exceedingCustomers, listCustomerLimits } from '../../db/stores/musteri/customer-limits.ts';
import { listCustomerOpinions } from '../../db/stores/musteri/customer-opinions.ts';
import { type CustomerRow, listCustomers } from '../../db/stores/musteri/customers.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { assertCustomerAccess } from '../access.ts';
import { byTitle } from './customers.ts';
import { toFinancial, toLimit } from './file-records.ts';

const TITLE = 'Müşteri dosyası';
/**
 * Bounds the cards and record tables, and with them the queries made per customer; the list and
 * the count of exceeded limits still cover everyone found.
 */
const DETAIL_LIMIT = 25;
export const LIMITS_HEADING = 'Limit ve riskler';

/**
 * The company is optional here, and the search text may stay empty, so a report without parameters
 * covers every open file in reach.
 */
export const customerFileReport: ReportDefinition = {
  code: MUSTERI_DOSYA_REPORT_CODE,
  moduleId: 'musteri',
  isOpenTo: (asker) => customerAccessOf(asker).allowed,
  title: TITLE,
  description: 'Müşterilerin kimlik kartı, departman görüşleri, limitleri, mali özetleri ve notları.',
  permission: 'export',
  params: [
    { ...COMPANY_PARAM, required: false },
    {
      key: 'musteri',
      label: 'Müşteri',
      type: 'metin',
      hint: 'Vergi numarası ya da unvanın bir parçası; boşsa bütün müşteriler.',
    },
    { key: 'kapali', label: 'Kapalı dosyaları dahil et', type: 'evetHayir', defaultValue: false },
  ],
  build,
};

/**
 * Wraps a single message as a section; the closing notice adds its title by spreading the result.
 */
const notice = (level: WarningSection['level'], message: string): WarningSection => ({
  type: 'warning',
  level,
  messages: [message],
});

function build(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  // isOpenTo answers whether the report is offered; building asks again, so the content doesn't
  // depend on that earlier answer.
  assertCustomerAccess(ctx);
  const companyId = textParam(params, 'sirket');
  if (companyId) ctx.assertCompanyAccess(companyId);
  // An absent or blank search becomes an empty string, which every title contains, so it selects
  // all customers.
  const sought = textParam(params, 'musteri')?.trim() ?? '';
  const includeClosed = params.kapali === true;
  // Id and tax number have to match whole, while a part of the title is enough. Searching '123456'
  // thus doesn't find tax number 1234567890, unless a title contains those digits. Both sides of
  // the title comparison are folded the same way. Sorting comes before the cut at DETAIL_LIMIT and
  // so decides who gets a card.
  const matching = listCustomers(ctx.db, {
    companyIds: companyIdsInReach(ctx, companyId) ?? null,
    includeClosed,
  })
    .filter(
      ({ id, taxNo, title }) =>
        id === sought || taxNo === sought || normalizeForSearch(title).includes(normalizeForSearch(sought)),
    )
    .sort(byTitle);
  // Only who reaches all of their companies may see the saved file.
  for (const customer of matching) ctx.assertCompanyAccess(customer.companyId);
  // Codes are added after searching and sorting, so neither is affected by them.
  const found = withTheirCompany(ctx.db, matching);

  // The year comes from the context's clock, so company ages follow the time of the report, which
  // a test can set.
  const year = ctx.now.getFullYear();
  const sections: ReportSection[] = [];
  if (!found.length)
    sections.push(
      notice(
        'bilgi',
        'Seçilen kapsamda müşteri dosyası bulunamadı. Müşteri eklemek için Müşteri > Müşteri Dosyaları ekranını kullanın.',
      ),
    );
  // Counts over everyone found, before any cut. A customer who gets no card still counts, and the
  // warning stands ahead of the list.
  const exceeding = exceedingCustomers(
    ctx.db,
    found.map(({ id }) => id),
  );
  if (exceeding) sections.push(notice('kritik', `${formatInteger(exceeding)} müşteri limitini aşıyor`));
  // For one customer the card already says what the list would, so the list is left out.
  if (found.length > 1) sections.push(listTable(found, year));
  // Each customer contributes a card followed by its own tables, which keeps one file's sections
  // together.
  sections.push(
    ...found
      .slice(0, DETAIL_LIMIT)
      .flatMap((customer) => [cardSection(customer, year), ...recordTables(ctx.db, customer)]),
  );
  // With 27 customers found, 25 get details and the notice names the remaining 2.
  if (found.length > DETAIL_LIMIT)
    sections.push(
      notice(
        'uyari',
        `Ayrıntı bölümleri ilk ${DETAIL_LIMIT} müşteri için yazıldı; kalan ${found.length - DETAIL_LIMIT} müşteri yalnız listede yer alır. Süzgeçle daraltıp yeniden üretin.`,
      ),
    );
  // Added whatever was found, so even an empty report carries it.
  sections.push({ ...notice('bilgi', INTELLIGENCE_NOTICE), title: 'Kullanım notu' });

  // Stays undefined without a chosen company, and the scope then describes the companies in words
  // instead.
  const company = companyId ? getCompany(ctx.db, companyId) : undefined;
  // The customer line resolves a search by id to the title, since an id means nothing to a reader.
  // Other searches appear as typed, and an empty one as 'Tümü'.
  return {
    code: MUSTERI_DOSYA_REPORT_CODE,
    title: TITLE,
    scope: [
      {
        label: 'Şirket',
        value: company ? companyLabel(company) : everyCompanyText(ctx),
      },
      { label: 'Müşteri', value: found.find(({ id }) => id === sought)?.title ?? (sought || 'Tümü') },
      { label: 'Kapalı dosyalar', value: includeClosed ? 'Dahil' : 'Hariç' },
    ],
    sections,
  };
}

/** Two companies may have a file, and limits, of the same firm. */
function withTheirCompany(db: Db, found: readonly CustomerRow[]): readonly CustomerRow[] {
  const companies = new Set(found.map(({ companyId }) => companyId));
  // Within one company the titles need no mark, and the rows are returned untouched.
  if (companies.size < 2) return found;
  // Looked up once per company rather than per customer; 40 files in 2 companies take 2 lookups.
  const codes = new Map(Array.from(companies, (id) => [id, getCompany(db, id)?.code]));
  // Copies the rows and changes the title alone. Ids stay as they are, so later queries still
  // work, and each heading built from the title shows the code, as in 'Çelik Yapı A.Ş. (BUR)'.
  return found.map((customer) => ({
    ...customer,
    title: `${customer.title} (${codes.get(customer.companyId)})`,
  }));
}

/**
 * The keys of each row must match the column keys, as these link a value to its column. Age and
 * KKB usage are calculated figures and pass through figureCell, whereas the cheque score is a
 * stored number.
 */
const listTable = (found: readonly CustomerRow[], year: number): TableSection => ({
  type: 'table',
  heading: 'Müşteri listesi',
  sheetName: 'Müşteri listesi',
  source: 'Müşteri > Müşteri Dosyaları',
  columns: [
    { key: 'title', label: 'Unvan', weight: 2.2 },
    { key: 'taxNo', label: 'Vergi no', weight: 1 },
    { key: 'status', label: 'Durum', weight: 0.8 },
    { key: 'age', label: 'Firma yaşı', type: 'tamsayi', weight: 0.7 },
    { key: 'cheque', label: 'Çek skoru', type: 'tamsayi', weight: 0.7 },
    { key: 'kkb', label: 'KKB doluluğu', type: 'yuzde', weight: 0.8 },
  ],
  rows: found.map((customer) => ({
    title: customer.title,
    taxNo: customer.taxNo,
    status: MUSTERI_STATUS_LABELS[customer.status],
    age: figureCell(companyAgeFigure(customer, year)),
    cheque: customer.chequeScore,
    kkb: figureCell(kkbUtilizationFigure(customer)),
  })),
});

/**
 * Takes its three figures from one creditFigures call. The items stay in place even when a
 * customer has no value for them, so cards of different customers line up.
 */
function cardSection(customer: CustomerRow, year: number): KeyValueSection {
  const { companyAge, kkbUtilization, chequeLimitForecast } = creditFigures(customer, year);
  return {
    type: 'keyValue',
    heading: customer.title,
    items: [
      { label: 'Durum', value: MUSTERI_STATUS_LABELS[customer.status] },
      { label: 'Vergi / T.C. kimlik no', value: customer.taxNo },
      { label: 'Segment', value: customer.segment },
      { label: 'Firma yaşı', value: figureCell(companyAge), type: 'tamsayi' },
      { label: 'Çek skoru', value: customer.chequeScore, type: 'tamsayi' },
      { label: 'KKB toplam limit', value: customer.kkbLimitMinor, type: 'para' },
      { label: 'KKB toplam risk', value: customer.kkbRiskMinor, type: 'para' },
      { label: 'KKB doluluğu', value: figureCell(kkbUtilization), type: 'yuzde' },
      { label: 'Çekli limit öngörüsü', value: figureCell(chequeLimitForecast), type: 'para' },
      { label: 'Yetkili', value: customer.contactName },
      { label: 'Telefon', value: customer.phone },
      { label: 'Şehir', value: customer.city },
      { label: 'Sektör', value: customer.sector },
      { label: 'KKB özeti', value: customer.kkbSummary },
      { label: 'Not', value: customer.note },
    ],
  };
}

/** The file's opinions, limits, summaries and notes; what it has none of is left out. */
function recordTables(db: Db, { id, title }: CustomerRow): TableSection[] {
  // Returns a list of one table or of none, so that spreading it below leaves no trace of an empty
  // kind. The customer's title in the heading keeps the tables of several customers apart.
  const table = (
    name: string,
    columns: TableSection['columns'],
    rows: TableSection['rows'],
  ): TableSection[] => (rows.length ? [{ type: 'table', heading: `${title} · ${name}`, columns, rows }] : []);
  // Opinions are asked for with a list of ids, the other kinds with one id. Limits carry their
  // currency in each cell, because one customer may hold limits in several. In the summaries the
  // stored items are spread first: net_satislar and net_kar reach their columns under their own
  // keys, and the named fields after them win over any item of the same name. Decisions and note
  // kinds without a label show their raw code rather than an empty cell.
  return [
    ...table(
      'Departman görüşleri',
      [
        { key: 'department', label: 'Departman' },
        { key: 'decision', label: 'Karar' },
        { key: 'score', label: 'Puan', type: 'tamsayi', weight: 0.5 },
        { key: 'opinion', label: 'Görüş', weight: 3 },
        { key: 'at', label: 'Tarih', type: 'tarih' },
        { key: 'by', label: 'Yazan' },
      ],
      listCustomerOpinions(db, [id]).map((row) => ({
        ...row,
        department: MUSTERI_DEPARTMENT_LABELS[row.department],
        decision: MUSTERI_DECISION_LABELS[row.decision] ?? row.decision,
      })),
    ),
    ...table(
      LIMITS_HEADING,
      [
        { key: 'name', label: 'Limit türü', weight: 1.5 },
        { key: 'limit', label: 'Limit', type: 'para' },
        { key: 'risk', label: 'Risk', type: 'para' },
        { key: 'usage', label: 'Kullanım', type: 'yuzde' },
        { key: 'state', label: 'Durum' },
        { key: 'asOf', label: 'Tarih', type: 'tarih' },
      ],
      listCustomerLimits(db, id)
        .map(toLimit)
        .map(({ currency, ...row }) => ({
          name: limitName(row),
          limit: { value: row.limitMinor, currency },
          risk: { value: row.riskMinor, currency },
          usage: figureCell(row.usage),
          state: LIMIT_STATE_LABELS[row.state],
          asOf: row.asOf,
        })),
    ),
    ...table(
      'Mali özetler',
      [
        { key: 'periodLabel', label: 'Dönem' },
        { key: 'net_satislar', label: 'Net satışlar', type: 'para' },
        { key: 'net_kar', label: 'Net kâr', type: 'para' },
        { key: 'assets', label: 'Toplam varlık', type: 'para' },
        { key: 'current', label: 'Cari oran', type: 'oran' },
        { key: 'equity', label: 'Özkaynak oranı', type: 'yuzde' },
        { key: 'margin', label: 'Net kâr marjı', type: 'yuzde' },
      ],
      listCustomerFinancials(db, id)
        .map(toFinancial)
        .map(({ periodLabel, items, derived }) => ({
          ...items,
          periodLabel,
          assets: figureCell(derived.totalAssets),
          current: figureCell(derived.currentRatio),
          equity: figureCell(derived.equityRatio),
          margin: figureCell(derived.netMargin),
        })),
    ),
    ...table(
      'Notlar',
      [
        { key: 'at', label: 'Tarih', type: 'tarih' },
        { key: 'kind', label: 'Tür' },
        { key: 'title', label: 'Başlık', weight: 1.5 },
        { key: 'text', label: 'Not', weight: 3 },
        { key: 'source', label: 'Kaynak' },
        { key: 'by', label: 'Yazan' },
      ],
      listCustomerEntries(db, id).map((row) => ({
        ...row,
        kind: MUSTERI_ENTRY_KIND_LABELS[row.kind] ?? row.kind,
      })),
    ),
  ];
}
