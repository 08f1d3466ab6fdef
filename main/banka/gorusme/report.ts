/*
 * Defines the bank file as a report: it reads the parameters, loads the file, and lays it out as a
 * document or condenses it into an executive summary. Both outputs start from loadBankFile, so
 * they show the same figures within a request. The sections come from sections.ts and the rating
 * appendix, the summary from summary.ts. Creating the definition also registers the summary
 * provider under the same report code.
 */
import { BANK_FILE_TITLE, qualitativeText } from '#shared/banka/gorusme/texts.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bigIntToMinor } from '#shared/money/minor.ts';
import { BANK_FILE_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import {
  COMPANY_PARAM,
  RAPOR_CALISTIRMA_PARAMLARI,
  type ReportParams,
  raporBaglami,
  textParam,
} from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { tryParseMoneyText } from '#shared/text/money-input.ts';
import { oncePerRequest } from '../../analiz/reports/run-report.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { readContext } from '../../rapor/screens/read-context.ts';
import { ratingAppendix } from '../rating/report.ts';
import { ratingDurumOf } from '../rating/state.ts';
import { CURRENCY_PARAM, warningSection } from '../reports/bank-report.ts';
import { buildBankFile } from './file.ts';
import { assessmentSections, recordSections } from './sections.ts';
import { bankaHazirlikOzeti } from './summary.ts';

/**
 * Keeps an amount that wasn't given (null) apart from one that can't be read, which throws a field
 * error instead of being dropped silently.
 */
function requestedMinor(params: ReportParams): number | null {
  const read = tryParseMoneyText(textParam(params, 'talepTutari') ?? '');
  if (!read.ok)
    throw fieldError('talepTutari', 'Talep tutarı okunamadı; 5.000.000,00 biçiminde yazın.', {
      issue: 'Tutarı 5.000.000,00 biçiminde yazın.',
    });
  return read.minor === null ? null : bigIntToMinor(read.minor);
}

/**
 * The amount is parsed while the input object is built, so an unreadable one stops the report
 * before buildBankFile runs. The currency falls back to TRY here as well as in the parameter list,
 * which covers a call that leaves it out.
 */
const loadBankFile = oncePerRequest((params, ctx) =>
  buildBankFile(
    {
      ...raporBaglami(params),
      companyId: textParam(params, COMPANY_PARAM.key) ?? '',
      requestAmountMinor: requestedMinor(params),
      currency: textParam(params, CURRENCY_PARAM.key) ?? 'TRY',
      note: textParam(params, 'aciklama'),
    },
    readContext(ctx),
  ),
);

/**
 * Sections are spread in reading order, and the helpers return lists, so a part with nothing to
 * say adds no section.
 */
function bankFileDocument(params: ReportParams, ctx: ReportBuildContext): ReportDocument {
  const file = loadBankFile(params, ctx);
  const { company, run, request, reason } = file;
  // The test is for null and not for falsiness: a request of 0 is printed as an amount, and only a
  // request without one reads as unspecified.
  const amount =
    request.amountMinor === null ? 'Belirtilmedi' : formatMoneyMinor(request.amountMinor, request.currency);
  return {
    code: BANK_FILE_REPORT_CODE,
    title: BANK_FILE_TITLE,
    scope: [
      { label: 'Şirket', value: companyLabel(company) },
      { label: 'Dönem', value: run ? `${run.periodLabel} (sürüm ${run.runNo})` : 'Analiz çalıştırması yok' },
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Kredi talebi',
        items: [
          { label: 'Talep edilen tutar', value: amount },
          ...(request.note ? [{ label: 'Açıklama', value: request.note }] : []),
        ],
      },
      ...warningSection('Analize dayanan bölümler hazırlanamadı', reason ? [reason] : []),
      ...warningSection('Oranlarla birlikte okunmalı', file.ratioNotes),
      ...assessmentSections(file),
      ...recordSections(file),
      { type: 'paragraph', heading: 'Nitel değerlendirme', text: qualitativeText(file.qualitative) },
      ...ratingAppendix(ratingDurumOf(ctx.db, company.id, raporBaglami(params))),
    ],
    disclaimer: file.disclaimers.join(' '),
  };
}

export function createBankFileReport(): ReportDefinition {
  // Registration is a side effect of building the definition; without this call the report code
  // would have a document but no summary from here.
  registerOzetSaglayici(BANK_FILE_REPORT_CODE, ({ params, ctx }) =>
    bankaHazirlikOzeti(loadBankFile(params, ctx)),
  );
  return {
    code: BANK_FILE_REPORT_CODE,
    moduleId: 'banka',
    title: BANK_FILE_TITLE,
    description: 'Kredi talebi, hazırlık skoru, oranlar, skor modelleri, kovenantlar, ürünler ve teminatlar.',
    permission: 'export',
    params: [
      COMPANY_PARAM,
      ...RAPOR_CALISTIRMA_PARAMLARI,
      { key: 'talepTutari', label: 'Talep tutarı', type: 'metin', hint: '5.000.000,00 biçiminde yazın.' },
      { ...CURRENCY_PARAM, defaultValue: 'TRY' },
      { key: 'aciklama', label: 'Açıklama', type: 'metin' },
    ],
    build: bankFileDocument,
  };
}
