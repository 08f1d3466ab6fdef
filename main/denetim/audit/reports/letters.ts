import { readPayload } from '#shared/denetim/audit/answers.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../../db/connection.ts';
import { listAuditRiskAnswers } from '../../../db/stores/denetim/audit-risk-answers.ts';

function parseLetter(payloadJson: string) {
  const letter = readPayload('yazi', parseJson(payloadJson));
  if (!letter) throw new ZvError('DOGRULAMA', 'Kayıtlı yazının biçimi okunamadı; yazıyı yeniden kaydedin.');
  return letter;
}
export type Letter = ReturnType<typeof parseLetter>;

export const lettersOf = (db: Db, companyId: string): Letter[] =>
  listAuditRiskAnswers(db, { companyId, kind: 'yazi' }).map(({ payloadJson }) => parseLetter(payloadJson));

export function chosenLetter(params: ReportParams, db: Db, companyId: string): Letter {
  const row = listAuditRiskAnswers(db, { companyId, kind: 'yazi' }).find(
    ({ id }) => id === textParam(params, 'yazi'),
  );
  if (!row)
    throw new ZvError(
      'BULUNAMADI',
      'Yazı kaydı bulunamadı. Denetim riski ekranının Yazı geldi sekmesinden yazıyı seçin.',
    );
  return parseLetter(row.payloadJson);
}
