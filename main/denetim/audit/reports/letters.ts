/*
 * Reads the administration's letters, stored as answers of kind 'yazi' with a JSON payload, and
 * finds the analysis of the year a letter asks about. parseLetter is strict and serves the
 * reports, while letterChoices passes over what it cannot read.
 */
import { readPayload } from '#shared/denetim/audit/answers.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../../db/connection.ts';
import { listAnalysisRuns } from '../../../db/stores/analiz/analysis-runs.ts';
import { listAuditRiskAnswers } from '../../../db/stores/denetim/audit-risk-answers.ts';
import { listCompanies } from '../../../db/stores/sirket/companies.ts';
import type { RecordChoices } from '../../../rapor/definitions/record-choices.ts';
import { companyIdsInReach } from '../../../router/context.ts';

function parseLetter(payloadJson: string) {
  const letter = readPayload('yazi', parseJson(payloadJson));
  if (!letter) throw new ZvError('DOGRULAMA', 'Kayıtlı yazının biçimi okunamadı; yazıyı yeniden kaydedin.');
  return letter;
}
export type Letter = ReturnType<typeof parseLetter>;

/**
 * One unreadable letter makes the whole list throw, so a report does not quietly leave it out.
 */
export const lettersOf = (db: Db, companyId: string): Letter[] =>
  listAuditRiskAnswers(db, { companyId, kind: 'yazi' }).map(({ payloadJson }) => parseLetter(payloadJson));

/** The letters of the companies that the asker sees: "12 sayılı yazı · ADA · 15.01.2026". */
export const letterChoices: RecordChoices = ({ db, scope }) => {
  // This map also limits access: the answers below are listed for all companies, and only those
  // whose company is in it are offered.
  const codes = new Map(
    listCompanies(db, { companyIds: companyIdsInReach({ db, scope }) }).map(({ id, code }) => [id, code]),
  );
  return listAuditRiskAnswers(db, { kind: 'yazi' }).flatMap(({ id, companyId, payloadJson }) => {
    const letter = codes.has(companyId) ? readPayload('yazi', parseJson(payloadJson)) : null;
    if (!letter) return [];
    const label = [letter.subject, letter.number, codes.get(companyId), formatDate(letter.receivedOn)];
    return { value: id, label: label.filter(Boolean).join(' · ') };
  });
};

export function chosenLetter(
  params: ReportParams,
  db: Db,
  companyId: string,
): Letter & { periodLabel: string } {
  // The search stays within the company, so the id of another company's letter is not found.
  const row = listAuditRiskAnswers(db, { companyId, kind: 'yazi' }).find(
    ({ id }) => id === textParam(params, 'yazi'),
  );
  if (!row)
    throw new ZvError(
      'BULUNAMADI',
      'Yazı kaydı bulunamadı. Denetim riski ekranının Yazı geldi sekmesinden yazıyı seçin.',
    );
  // The year stands on the row, not in the payload, and is added last so that the row's value
  // holds.
  return { ...parseLetter(row.payloadJson), periodLabel: row.periodLabel };
}

/** The latest analysis of the year that a letter asks about; none where the company has none. */
export function runOfAskedYear(db: Db, companyId: string, periodLabel: string): string | null {
  // "2025" and "2025/2" both match an analysis of 2025. The first completed match is taken, so the
  // result depends on the order of the list.
  const found = listAnalysisRuns(db, { companyIds: [companyId] }).find(
    ({ run, period }) => run.status === 'tamamlandi' && periodLabel.startsWith(String(period.year)),
  );
  return found?.run.id ?? null;
}
