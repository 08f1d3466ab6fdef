/*
 * Reads and saves what users enter for the audit: answers for a period, letters, and the company
 * profile, which has a table of its own. `saveAnswer` is the way in for all of them and hands a
 * profile to `saveProfile`. Both refuse a save that would collide with a record the client didn't
 * know of, and send that record along with the error. `answerDto` and `profileDto` give the two
 * kinds of row one common shape.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  AuditAnswer,
  denetimYanitKaydet,
  denetimYanitlar,
} from '#shared/contracts/denetim/audit-records.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { AUDIT_GENERAL_PERIOD, type Payloads } from '#shared/denetim/audit/answers.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { auditRiskAnswers } from '../../db/schema/index.ts';
import {
  type AuditRiskAnswerRow,
  findActiveAuditRiskAnswer,
  listAuditRiskAnswers,
} from '../../db/stores/denetim/audit-risk-answers.ts';
import {
  type CompanyProfile,
  getCompanyProfile,
  saveCompanyProfile,
} from '../../db/stores/sirket/company-profile.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { afterToday } from '../../router/records.ts';
import { scanLetterAlerts } from './alerts.ts';
import { type NameOf, namesOf, requireEdit, requireVersion } from './editing.ts';

type Answer = InputOf<typeof denetimYanitKaydet>;

/**
 * The payload is parsed but not checked against the schema of its kind.
 */
const answerDto = (row: AuditRiskAnswerRow, nameOf: NameOf): AuditAnswer => ({
  ...row,
  payload: parseJson(row.payloadJson) ?? null,
  updatedByName: nameOf(row.updatedBy),
});

/**
 * Also used when the audit input is built. An unset `previousIzahRejected` becomes `bilinmiyor`,
 * so a question nobody answered isn't taken for a no.
 */
export const profilePayload = ({
  foundedOn,
  sameOwnerCompanyCount,
  previousIzahRejected,
}: CompanyProfile): Payloads['profil'] => ({
  foundedOn,
  sameOwnerCompanyCount,
  previousIzahRejected: previousIzahRejected ?? 'bilinmiyor',
});

const profileDto = (row: CompanyProfile, nameOf: NameOf): AuditAnswer => ({
  ...row,
  periodLabel: AUDIT_GENERAL_PERIOD,
  kind: 'profil',
  payload: profilePayload(row),
  updatedByName: nameOf(row.updatedBy),
});

export function listAnswers(
  { companyId, periodLabel, kind }: InputOf<typeof denetimYanitlar>,
  { db }: HandlerContext,
): AuditAnswer[] {
  const nameOf = namesOf(db);
  // The request says null for a filter that isn't set, where undefined is passed to the store.
  const rows = listAuditRiskAnswers(db, {
    companyId,
    periodLabel: periodLabel ?? undefined,
    kind: kind ?? undefined,
  }).map((row) => answerDto(row, nameOf));
  // The profile belongs to no year, so it is left out once a year is asked for: no kind with
  // period 2024 gives only rows of the answers table, while no kind and no period gives the
  // profile as well.
  const wanted =
    (kind ?? 'profil') === 'profil' && (periodLabel ?? AUDIT_GENERAL_PERIOD) === AUDIT_GENERAL_PERIOD;
  const profile = wanted && getCompanyProfile(db, companyId);
  // The profile takes the place of any `profil` rows in the answers table; those are listed only
  // while there is no profile.
  return profile ? [profileDto(profile, nameOf), ...rows.filter((row) => row.kind !== 'profil')] : rows;
}

function saveProfile(
  { companyId, id, version, payload }: Extract<Answer, { kind: 'profil' }>,
  ctx: HandlerContext,
): AuditAnswer {
  // No return is due from before this day.
  const future = afterToday(ctx, payload.foundedOn, 'Kuruluş tarihi');
  if (future) throw fieldError('payload.foundedOn', future);
  const nameOf = namesOf(ctx.db);
  const known = getCompanyProfile(ctx.db, companyId);
  if (known) requireEdit(ctx, 'Şirket profilini');
  // A null id counts as different too: the client meant to create a profile while one already
  // existed.
  if (known && known.id !== id)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Şirket profili başka bir oturumda oluşturulmuş. Ekranı yenileyip mevcut profili güncelleyin.',
      { current: profileDto(known, nameOf) },
    );
  const reason = known
    ? 'Şirket profili güncellendi (denetim riski)'
    : 'Şirket profili kaydedildi (denetim riski)';
  // A first save passes null as the version; an update has to bring the version it was based on.
  const row = saveCompanyProfile(
    ctx.repo,
    { ...payload, companyId },
    known ? requireVersion(version) : null,
    reason,
  );
  auditRecord(ctx, {
    table: 'company_profile',
    id: row.id,
    companyId,
    after: { ...payload, version: row.version },
  });
  return profileDto(row, nameOf);
}

export function saveAnswer(answer: Answer, ctx: HandlerContext): AuditAnswer {
  const { companyId, id, version, periodLabel, kind, payload } = answer;
  requireActiveCompany(ctx, companyId);
  // Tests `answer.kind` and not the destructured `kind`, because only the former narrows `answer`
  // to the type that `saveProfile` takes.
  if (answer.kind === 'profil') return saveProfile(answer, ctx);
  if (periodLabel === AUDIT_GENERAL_PERIOD)
    throw new ZvError('DOGRULAMA', 'Bu giriş bir yıla aittir; dönemi seçin.');
  if (id) {
    requireEdit(ctx, 'Girişi');
    // The kind of a stored answer can't be changed: an id that belongs to another kind is reported
    // as not found.
    if (requireOwned(ctx, auditRiskAnswers, { id, companyId }, 'Güncellenecek giriş').kind !== kind)
      throw new ZvError('BULUNAMADI', bulunamadiIletisi('Güncellenecek giriş'));
  }
  const nameOf = namesOf(ctx.db);
  // A period can have many letters, but one active answer of each other kind.
  const taken = kind !== 'yazi' && findActiveAuditRiskAnswer(ctx.db, companyId, periodLabel, kind);
  // Catches a creation where an answer exists already, and also an update that would move an
  // answer to a period taken by another.
  if (taken && taken.id !== id)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'Bu dönem için kayıt başka bir oturumda oluşturulmuş. Ekranı yenileyip mevcut kaydı güncelleyin.',
      { current: answerDto(taken, nameOf) },
    );
  // The period may change on an update, but the company and kind are passed only on creation.
  const values = { periodLabel, payloadJson: JSON.stringify(payload) };
  const row = id
    ? saveWithHistory(
        auditRiskAnswers,
        { ...values, id, version: requireVersion(version) },
        ctx.repo,
        'Denetim riski girişi güncellendi',
      )
    : saveWithHistory(
        auditRiskAnswers,
        { ...values, companyId, kind },
        ctx.repo,
        'Denetim riski girişi kaydedildi',
      );
  // Records which answer changed and its new version, but not its payload; `saveProfile` does
  // include the payload.
  auditRecord(ctx, {
    table: 'audit_risk_answers',
    id: row.id,
    companyId,
    after: { kind, periodLabel, version: row.version },
  });
  // Brings the alerts in line with a new last day or status at once, without waiting for the next
  // scan.
  if (kind === 'yazi') scanLetterAlerts(ctx.repo, localDateIso(ctx.nowDate));
  return answerDto(row, nameOf);
}
