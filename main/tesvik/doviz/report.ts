/*
 * Offers the support file as a report and supplies the executive summary for it. Both start from
 * durumOf, which resolves the parameters to one file and builds its state for today, so the
 * document and the summary describe the same file by the same rules. The summary then derives a
 * level from that state and adds findings, next steps and, when the level is missing, a reason.
 * Nothing is available until registerDovizDonusumReports has run.
 */
import type { DosyaDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { sirketBulunamadi, ZvError } from '#shared/errors/zv-error.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import type { AssessmentLevel } from '#shared/rapor/degerlendirme/summary.ts';
import { COMPANY_PARAM, type ReportParamSpec, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { DOVIZ_DONUSUM_REPORT_CODE } from '#shared/tesvik/doviz/yerler.ts';
import { findById } from '../../db/history/save.ts';
import { ddFiles } from '../../db/schema/index.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { listDdFiles } from '../../db/stores/tesvik/doviz/files.ts';
import { registerOzetSaglayici, type SummaryProvider } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { buildDurum } from './file-state.ts';
import { attentionOf, FROZEN_UNKNOWN, isFrozenUnknown, stepsOf } from './next-steps.ts';
import { buildDovizDocument, DOVIZ_RAPOR_BASLIGI } from './report-document.ts';

const FILE_PARAM: ReportParamSpec = {
  key: 'dosya',
  label: 'Hazırlık dosyası',
  type: 'metin',
  hint: 'Boş bırakılırsa şirketin en yeni dosyası alınır.',
};

/** The file that the parameters name, as it stands today. */
function durumOf(ctx: ReportBuildContext, params: ReportParams): { state: DosyaDurumu; companyName: string } {
  const companyId = textParam(params, COMPANY_PARAM.key);
  if (!companyId) throw new ZvError('DOGRULAMA', 'Şirketi seçin.');
  // Access is checked before the company or a file is read, so nothing about a company is looked
  // up for a user who may not see it.
  ctx.assertCompanyAccess(companyId);
  const company = getCompany(ctx.db, companyId);
  if (!company) throw sirketBulunamadi();
  const fileId = textParam(params, FILE_PARAM.key);
  // Without a file id the first of the list is taken. The hint of the parameter promises the
  // newest file, so this relies on listDdFiles putting it first.
  const file = fileId ? findById(ctx, ddFiles, fileId) : listDdFiles(ctx.db, companyId)[0];
  // Covers two cases in one test: no file at all, where the chain gives undefined, and a file id
  // that belongs to another company.
  if (file?.companyId !== companyId)
    throw new ZvError(
      'BULUNAMADI',
      'Bu şirket için hazırlık dosyası bulunamadı. Önce Mevzuat > Hesaplayıcılar > TCMB Döviz Dönüşüm Desteği ekranında dosya açın.',
    );
  return { state: buildDurum(ctx.db, file, localDateIso(ctx.now)), companyName: company.name };
}

const definition: ReportDefinition = {
  code: DOVIZ_DONUSUM_REPORT_CODE,
  moduleId: 'uyum',
  restsOnRecords: true,
  title: DOVIZ_RAPOR_BASLIGI,
  description:
    'Hazırlık dosyasının Ek-C pozisyonu, limitleri, döviz satışları, belgeleri, ödemeleri ve sonraki adımları.',
  permission: 'read',
  params: [COMPANY_PARAM, FILE_PARAM],
  build(params, ctx) {
    const { state, companyName } = durumOf(ctx, params);
    return buildDovizDocument(state, companyName);
  },
};

/** What is still open weighs more than a file's own state says. */
export function seviyeOf({ state, counts }: Pick<DosyaDurumu, 'state' | 'counts'>): AssessmentLevel {
  // Just the preliminary state looks at the counts: 2 unverified parameters or 1 overdue payment
  // give "orta", while zero of both gives "iyi". The cases return a level each with no default, so
  // a new state needs its own case.
  switch (state) {
    case 'uygun_degil':
      return 'yuksek';
    case 'belge_bekliyor':
    case 'banka_teyidi_bekliyor':
      return 'orta';
    case 'on_degerlendirme':
      return counts.unverifiedParameters || counts.overduePayments ? 'orta' : 'iyi';
    case 'hesaplanamiyor':
      return 'eksik';
  }
}

/**
 * The first reason that applies wins: the position, then a sale frozen without a known support,
 * then the number of sales that cannot be calculated. An empty list of reasons falls through to
 * the next test.
 */
const eksikNedeni = ({ position, counts, transactions }: DosyaDurumu): string =>
  (position.eligibility === 'hesaplanamiyor' && position.reasons[0]) ||
  (transactions.some(isFrozenUnknown) && `Bir satış ${FROZEN_UNKNOWN}`) ||
  `${counts.missingCalculations} satışın desteği hesaplanamıyor; eksik parametreleri ve kurları girin.`;

const dovizDonusumOzeti: SummaryProvider = ({ params, ctx }) => {
  const { state, companyName } = durumOf(ctx, params);
  // The level decides whether a reason is sent: for a level other than "eksik" the spread of false
  // adds no key at all.
  const duzey = seviyeOf(state);
  const dikkat = attentionOf(state);
  return buildExecutiveSummary({
    kod: DOVIZ_DONUSUM_REPORT_CODE,
    konu: 'Döviz dönüşüm desteği',
    duzey,
    ...(duzey === 'eksik' && { eksikNeden: eksikNedeni(state) }),
    yargiEk: `Dosyanın durumu: ${state.stateLabel.toLocaleLowerCase('tr')}.`,
    bulgular: dikkat,
    yol: stepsOf(state),
    dayanak: ['Hazırlık dosyasının kayıtları', 'Parametre defterindeki TCMB talimatı değerleri'],
    kapsam: `${companyName} · ${state.file.label}`,
  });
};

/**
 * Both go under the same report code, which ties the summary to its report.
 */
export function registerDovizDonusumReports(): void {
  offerReports(definition);
  registerOzetSaglayici(DOVIZ_DONUSUM_REPORT_CODE, dovizDonusumOzeti);
}
