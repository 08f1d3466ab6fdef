/*
 * Decides for each audit finding whether its scenario applies to the period and to the kind of
 * books the company keeps, and attaches the answer as a tag. Books with a balance sheet keep the
 * scores they came with. For other books the scores are computed again from the applicable
 * findings alone, and a note tells how many scenarios were left out. The result passed in stays
 * unchanged, since copies carry the tags.
 */
import { AUDIT_SCENARIO_BY_CODE } from '#shared/denetim/audit/catalogue/index.ts';
import { isScenarioRetired } from '#shared/denetim/audit/catalogue/scenario.ts';
import { type AuditFinding, type AuditRiskResult, applies } from '#shared/denetim/audit/result.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { type BookType, isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import {
  type ApplicabilityResult,
  applicabilityShare,
  applicabilityTag,
  resultOf,
} from '#shared/uyum/applicability/applicability.ts';
import { auditScenarioApplicability } from '#shared/uyum/applicability/audit-scenarios.ts';
import { taxRiskApplicabilityCode } from '#shared/uyum/applicability/rows/trial-balance-risks.ts';
import { retiredReasonOf } from './findings.ts';
import { scoresOf } from './scores.ts';

function auditFindingApplicability(
  { code, family, inputs }: AuditFinding,
  bookType: BookType,
  periodEnd: string,
): ApplicabilityResult {
  const row = AUDIT_SCENARIO_BY_CODE.get(code);
  // Retirement is asked first: it holds for any kind of books and brings its own reason.
  if (row && isScenarioRetired(row, periodEnd))
    return resultOf({ status: 'uygulanmaz', reason: retiredReasonOf(row) });
  // The scenario takes the tag of the tax risk it rests on, so both give such books the same
  // answer.
  if (row?.taxRiskCode && !isBalanceSheetBook(bookType))
    return applicabilityTag(taxRiskApplicabilityCode(row.taxRiskCode), bookType);
  return auditScenarioApplicability(family, inputs, bookType);
}

/** Tags every finding; books without a balance sheet are scored over the scenarios that apply to them. */
export function applyAuditApplicability(result: AuditRiskResult, bookType: BookType): AuditRiskResult {
  const findings = result.findings.map((finding) => ({
    ...finding,
    applicability: auditFindingApplicability(finding, bookType, result.periodEnd),
  }));
  if (isBalanceSheetBook(bookType)) return { ...result, findings };
  const applicable = findings.filter(applies);
  const counts = applicabilityShare(
    findings.map(({ applicability }) => applicability),
    'senaryo',
  );
  const note = `Puan, bu defter türünde uygulanabilen ${applicable.length} senaryodan hesaplandı; uygulanmayan ${counts.notApplicable} senaryo puana katılmadı.`;
  return {
    ...result,
    findings,
    scores: scoresOf(applicable, (score) => ({ ...score, note: `${score.note} ${note}` })),
    applicability: { ...counts, share: decimalText(counts.share), bookType, note },
  };
}
