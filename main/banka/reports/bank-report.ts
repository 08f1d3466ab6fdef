// What the bank reports share: whose records they cover, their identity section and their evaluation.

import { BANK_ROUTES } from '#shared/banka/routes.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import { type AttentionPriority, FINANS } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportItem, ReportSection } from '#shared/rapor/document.ts';
import { COMPANY_PARAM, type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { oncePerRequest } from '../../analiz/reports/run-report.ts';
import { getBank } from '../../db/stores/banka/banks.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { everyCompanyText, type ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { SCREEN_REPORT_HEADINGS, screenDocument } from '../../rapor/screens/screen-document.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { loadLabeler } from '../risk/risk-data.ts';

export const BANK_PARAM: ReportParamSpec = { key: 'banka', label: 'Banka', type: 'banka' };
/**
 * createBankReport looks for this very object among a report's params. A copy with the same key
 * would still filter the records, but the identity section would lose its currency line.
 */
export const CURRENCY_PARAM: ReportParamSpec = {
  key: 'paraBirimi',
  label: 'Para birimi',
  type: 'paraBirimi',
};

/**
 * Turns the raw parameters into a list filter, a reader and display names. It runs before a
 * report's content, so a company or bank that is refused here stops the report before any section
 * is made.
 */
function resolveScope(params: ReportParams, ctx: ReportBuildContext) {
  const { db } = ctx;
  // The names on the left follow the order of the array. All three have the same type, so swapping
  // two of them would compile and filter by the wrong value.
  const [companyId, bankId, currency] = [COMPANY_PARAM, BANK_PARAM, CURRENCY_PARAM].map(
    ({ key }) => textParam(params, key) ?? undefined,
  );
  // Access is checked before requireCompany looks the company up for its label.
  if (companyId) ctx.assertCompanyAccess(companyId);
  const label = companyId ? companyLabel(requireCompany(db, companyId)) : everyCompanyText(ctx);
  if (bankId && !getBank(db, bankId)) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Seçilen banka'));

  const labeler = loadLabeler(db);
  // Archived companies are included because the map also supplies the ids for the access check
  // below when companyIdsInReach gives no list.
  const companies = new Map(
    listCompanies(db, { includeArchived: true }).map((one) => [one.id, companyLabel(one)]),
  );
  // Only who reaches all the companies in a report may see it once it is saved.
  if (!companyId) for (const id of companyIdsInReach(ctx) ?? companies.keys()) ctx.assertCompanyAccess(id);
  // With includeArchived false and no status named, listFilter drops 'arsiv' from the statuses.
  return {
    /** As the lists take it. */
    filter: { companyId, bankId, currency, includeArchived: false },
    reader: { db, scope: ctx.scope, nowDate: ctx.now },
    companyLabel: label,
    multiCompany: !companyId,
    bankLabel: bankId ? labeler.bank(bankId) : 'Tüm bankalar',
    // A record may have no bank, so null gives the empty value instead of a lookup.
    bankName: (id: string | null) => (id ? labeler.bank(id) : EMPTY_VALUE),
    companyName: (id: string) => companies.get(id) ?? 'Şirket',
  };
}
export type ReportScope = ReturnType<typeof resolveScope>;

export type Finding = readonly [AttentionPriority, string];

/**
 * One result feeds two outputs: sections and identity go into the document, while findings, steps,
 * verdict and empty go into the evaluation.
 */
interface Content {
  sections: readonly ReportSection[];
  /** Further items of the identity section. */
  identity?: readonly ReportItem[];
  findings: readonly Finding[];
  steps?: readonly string[];
  /** What the evaluation says beside the number of findings. */
  verdict?: string | undefined;
  /** Why there is nothing to judge. */
  empty?: string | false;
}

interface BankReport extends Pick<ReportDefinition, 'code' | 'description' | 'restsOnRecords'> {
  /** The screen's own title. */
  subject: string;
  route: string;
  params: readonly ReportParamSpec[];
  /** The records from which it is made. */
  source: string;
  content(scope: ReportScope, params: ReportParams): Content;
}

/**
 * The keys are searched for as text in findings and steps, so they must match the wording of those
 * sentences exactly.
 */
const SCREENS_BY_NAME = {
  'Limit ve Findeks': BANK_ROUTES.limits,
  'Ürün Bazlı Riskler': BANK_ROUTES.products,
  'Banka Süreçleri': BANK_ROUTES.processes,
  'Banka Görüşme Dosyası': BANK_ROUTES.file,
};

/** The other screen that a sentence sends its reader to; none for one that is about this screen. */
function placeOf(text: string, route: string) {
  // The name must be followed by " ekran": "Banka Süreçleri ekranında" matches, the bare name does
  // not. If a sentence names several other screens, the first in table order wins.
  const named = Object.entries(SCREENS_BY_NAME).find(
    ([name, path]) => text.includes(`${name} ekran`) && path !== route,
  );
  // Without a match, named is undefined and spreading it adds nothing, which leaves only sorumlu.
  return { sorumlu: FINANS, ...(named && { hedef: hedef(named[1], { referans: named[0] }) }) };
}

/** The definition of a bank screen's report; its evaluation is registered along with it. */
export function createBankReport({
  code,
  description,
  restsOnRecords,
  subject,
  route,
  params: own,
  source,
  content,
}: BankReport): ReportDefinition {
  const title = `${subject} raporu`;
  // The evaluation and build both go through load, so their findings and sections come from the
  // same scope and content.
  const load = oncePerRequest((params, ctx) => {
    const scope = resolveScope(params, ctx);
    return { scope, ...content(scope, params) };
  });

  // Registration is a side effect of creating the definition, under the same code that the
  // definition carries.
  registerOzetSaglayici(code, ({ params, ctx }) => {
    const { scope, findings, steps = [], verdict, empty } = load(params, ctx);
    // The Set drops repeated steps and keeps the place of the first: [a, b, a] becomes [a, b].
    // Findings are not deduplicated. placeOf gets the full text, since a screen name could be lost
    // in what kisalt returns.
    return buildExecutiveSummary({
      kod: code,
      konu: subject,
      ...(empty && { eksikNeden: empty }),
      yargiEk: verdict,
      bulgular: findings.map(([priority, text]) =>
        maddeOlustur(priority, kisalt(text), placeOf(text, route)),
      ),
      yol: [...new Set(steps)].map((step) => adimOlustur(step, placeOf(step, route))),
      dayanak: [source],
      kapsam: `${scope.companyLabel}; ${scope.bankLabel}.`,
    });
  });

  return {
    code,
    moduleId: 'banka',
    title,
    description,
    restsOnRecords,
    permission: 'export',
    params: [
      { ...COMPANY_PARAM, required: false, hint: 'Seçilmezse yetkili olduğunuz bütün şirketler alınır.' },
      ...own,
    ],
    build(params, ctx) {
      const { scope, sections, identity = [] } = load(params, ctx);
      const currency = scope.filter.currency ?? 'Tüm para birimleri (ayrı ayrı; toplanmaz)';
      // The currency line appears only for reports that offer that parameter. A report's own items
      // come after the filters and before the date and source.
      const items = [
        { label: 'Şirket', value: scope.companyLabel },
        { label: 'Banka süzgeci', value: scope.bankLabel },
        ...(own.includes(CURRENCY_PARAM) ? [{ label: 'Para birimi', value: currency }] : []),
        ...identity,
        { label: 'Rapor tarihi', value: formatDateTime(ctx.now) },
        { label: 'Kaynak', value: source },
      ];
      const cover: ReportSection = { type: 'keyValue', heading: SCREEN_REPORT_HEADINGS.kunye, items };
      return screenDocument({
        code,
        title,
        scope: [{ label: 'Şirket', value: scope.companyLabel }],
        sections: [cover, ...sections],
      });
    },
  };
}

/** Comments, which a reader may leave out; no section without any. */
export const commentSection = (title: string, messages: readonly string[]): ReportSection[] =>
  messages.length ? [{ type: 'warning', level: 'bilgi', tag: 'yorum', title, messages }] : [];

/**
 * Unlike commentSection, this sets no 'yorum' tag. No messages give an empty array, so the result
 * can be spread into sections without a check.
 */
export const warningSection = (title: string, messages: readonly string[]): ReportSection[] =>
  messages.length ? [{ type: 'warning', level: 'uyari', title, messages }] : [];

/**
 * The amount is passed on unconverted, null included: 12500 with 'TRY' gives { value: 12500,
 * currency: 'TRY' }.
 */
export const moneyCell = (minor: number | null, currency: string) => ({ value: minor, currency });

/** Only a report of several companies needs it. */
export const companyColumn = ({ multiCompany }: ReportScope) =>
  multiCompany ? [{ key: 'company', label: 'Şirket' }] : [];
