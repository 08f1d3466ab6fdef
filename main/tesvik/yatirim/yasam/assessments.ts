/*
 * Keeps the assessments of planned investments and judges them by the incentive parameters of a
 * certain day. Saving and changing the status both end in writeFinding, which brings the findings
 * in line with the row as it now stands. A plan that isn't saved goes through the same previewer,
 * so a preview and a finding rest on the same rules. Rows leave through formsOf, which adds the
 * company's name and the certificate's number.
 */
import { tesvikBulgusu } from '#engine/bulgu/of-incentives.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  YasamDegerlendirmesi,
  yasamAssessmentSave,
  yasamAssessmentStatus,
  yasamAssessments,
} from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import type { yasamAssessmentPreview } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { minorToLira } from '#shared/money/minor.ts';
import {
  type AssessmentInput,
  type AssessmentPreview,
  previewAssessment,
} from '#shared/tesvik/yatirim/yasam/assessment.ts';
import { INCENTIVE_DEFINITIONS_VALID_FROM } from '#shared/vergi/tesvik/parameter-codes.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { bulgulariYazCtx } from '../../../bulgu/write.ts';
import type { Db } from '../../../db/connection.ts';
import { incentiveAssessments } from '../../../db/schema/index.ts';
import { listIncentiveCertificates } from '../../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type IncentiveAssessmentRow,
  listIncentiveAssessments,
} from '../../../db/stores/tesvik/yatirim/lifecycle.ts';
import { companyNames } from '../../../karar/kayitli/stored.ts';
import { companyIdsInReach, type HandlerContext, todayOf } from '../../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { type RecordKind, saveRecord, setArchiveStatus } from '../../../router/records.ts';
import { UNKNOWN_COMPANY } from '../forms.ts';
import { tesvikParametersOn } from '../parameters.ts';
import { assertCertificateOfCompany } from './certificate.ts';

/**
 * Saving works from this description, and setAssessmentStatus uses the same noun when it looks the
 * record up.
 */
const ASSESSMENT: RecordKind<typeof incentiveAssessments> = {
  table: incentiveAssessments,
  noun: 'Değerlendirme',
  audited: [
    'title',
    'certificateId',
    'province',
    'district',
    'naceCode',
    'naceClassification',
    'naceVerified',
    'investmentMinor',
    'scale',
    'targetProgram',
    'applicationDate',
    'status',
  ],
};

/**
 * Reads the names and numbers once and returns a function for the rows, so a long list doesn't
 * cause a query for each row.
 */
function formsOf({ db }: Pick<HandlerContext, 'db'>, companyIds: readonly string[] | undefined) {
  const names = companyNames(db, companyIds);
  const numbers = new Map(
    listIncentiveCertificates(db, { companyIds }).map(({ id, certificateNo }) => [id, certificateNo]),
  );
  // A company without a known name gets the shared placeholder. An assessment without a
  // certificate, or with one that isn't among the numbers read, gets null.
  return (row: IncentiveAssessmentRow): YasamDegerlendirmesi => ({
    ...row,
    companyName: names.get(row.companyId) ?? UNKNOWN_COMPANY,
    certificateNo: (row.certificateId && numbers.get(row.certificateId)) || null,
  });
}

export function listAssessments(
  { companyId, includeArchived }: InputOf<typeof yasamAssessments>,
  ctx: HandlerContext,
) {
  const companyIds = companyIdsInReach(ctx, companyId);
  // With includeArchived the list of statuses is empty and so narrows nothing; otherwise only
  // active assessments are asked for.
  const statuses = includeArchived ? [] : (['aktif'] as const);
  return listIncentiveAssessments(ctx.db, { companyIds, statuses }).map(formsOf(ctx, companyIds));
}

export function saveAssessment(input: InputOf<typeof yasamAssessmentSave>, ctx: HandlerContext) {
  const { companyId, certificateId } = input;
  // Comes before the save, so that no assessment is stored under another company's certificate.
  assertCertificateOfCompany(ctx, companyId, certificateId);
  const saved = saveRecord(ctx, ASSESSMENT, input);
  writeFinding(ctx, saved);
  return formsOf(ctx, [companyId])(saved);
}

/** An assessment that gives no answer yet is a finding until it does, its certificate is there or it is archived. */
function writeFinding(ctx: HandlerContext, row: IncentiveAssessmentRow): void {
  const { id, companyId, title } = row;
  const items = isOpenAssessment(row)
    ? tesvikBulgusu(id, title, assessmentPreviewer(ctx.db, todayOf(ctx))(row))
    : [];
  // Written even when there are no items. The scope is the assessment's own id, so an empty list
  // clears what an earlier state had left there; skipping the call would leave that finding
  // standing.
  bulgulariYazCtx(ctx, {
    companyId,
    periodId: null,
    runId: null,
    restsOn: [id],
    unjudged: [],
    sourceType: 'tesvik',
    scopeKey: id,
    items,
  });
}

export function setAssessmentStatus(change: InputOf<typeof yasamAssessmentStatus>, ctx: HandlerContext) {
  const { companyId, status } = change;
  // A function, since the row is needed twice: as it was for the change, and read again
  // afterwards, because writeFinding and the answer depend on the new status.
  const required = () => requireOwned(ctx, incentiveAssessments, change, ASSESSMENT.noun);
  setArchiveStatus(ctx, incentiveAssessments, required(), change, () => {
    // Only coming back needs an active company, so an assessment can still be archived under an
    // archived one.
    if (status === 'aktif') requireActiveCompany(ctx, companyId);
  });
  const changed = required();
  writeFinding(ctx, changed);
  return formsOf(ctx, [companyId])(changed);
}

/** The ministry has decided once there is a certificate. */
export const isOpenAssessment = ({
  status,
  certificateId,
}: Pick<IncentiveAssessmentRow, 'status' | 'certificateId'>): boolean =>
  status === 'aktif' && certificateId === null;

/**
 * The fields as they are stored, in minor units, so that both a saved row and an unsaved plan fit.
 */
type Planned = Omit<AssessmentInput, 'investment' | 'classification' | 'verified'> &
  Pick<IncentiveAssessmentRow, 'investmentMinor' | 'naceClassification' | 'naceVerified' | 'applicationDate'>;

const assessmentInputOf = ({
  investmentMinor,
  naceClassification,
  naceVerified,
  ...planned
}: Planned): AssessmentInput => ({
  ...planned,
  investment: minorToLira(investmentMinor),
  classification: naceClassification,
  verified: naceVerified,
});

/** Evaluates assessments by the law of the day on which they were applied for; until then by today's. */
export function assessmentPreviewer(db: Db, today: string): (planned: Planned) => AssessmentPreview {
  // Made once for each previewer, which can then judge many assessments.
  const parametersOn = tesvikParametersOn(db);
  return (planned) => {
    const { applicationDate: applied } = planned;
    // ISO dates compare correctly as text. With today at 2026-06-01, an application planned for
    // 2026-07-15 is judged by the parameters of 1 June. So is one without a date, or with a date
    // before the definitions begin.
    const isApplied = applied !== null && applied >= INCENTIVE_DEFINITIONS_VALID_FROM && applied <= today;
    return previewAssessment(assessmentInputOf(planned), parametersOn(isApplied ? applied : today));
  };
}

/**
 * Writes nothing and raises no finding; the figures are only turned into their wire form.
 */
export const previewPlan = (input: InputOf<typeof yasamAssessmentPreview>, ctx: HandlerContext) =>
  figuresToDto(assessmentPreviewer(ctx.db, todayOf(ctx))(input));
