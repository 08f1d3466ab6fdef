// When certificates were applied for: no support counts what was spent before.
import { minorToLira } from '#shared/money/minor.ts';
import type { LifecycleEvent } from '#shared/tesvik/yatirim/yasam/events.ts';
import { applicationOf } from '#shared/tesvik/yatirim/yasam/lifecycle.ts';
import type { Db } from '../../db/connection.ts';
import type { IncentiveCertificateRow } from '../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type IncentiveAssessmentRow,
  type IncentiveEventRow,
  listIncentiveAssessments,
  listIncentiveEvents,
} from '../../db/stores/tesvik/yatirim/lifecycle.ts';

/**
 * Derived from the function that builds it, so a change to its result reaches the callers' types
 * by itself.
 */
export type Application = ReturnType<typeof applicationOf>;
/**
 * Just these two fields are needed, so callers can pass something smaller than a full row.
 */
type Certificate = Pick<IncentiveCertificateRow, 'id' | 'applicationDate'>;

export const activeOf = <Row extends { status: string }>(rows: readonly Row[]): Row[] =>
  rows.filter(({ status }) => status === 'aktif');

/**
 * The minor amount is taken out and replaced by one in lira; the other fields pass through
 * unchanged.
 */
export const toLifecycleEvent = ({ amountMinor, ...event }: IncentiveEventRow): LifecycleEvent => ({
  ...event,
  amount: minorToLira(amountMinor),
});

/** The application as an assessment from before the certificate tells it. */
export function assessmentApplication(assessments: readonly IncentiveAssessmentRow[]) {
  // The first active assessment with a date wins, so the order of the list matters. Given an
  // archived one, an active one without a date and an active one of 2024-03-10, the result is
  // 2024-03-10.
  const [found] = activeOf(assessments).flatMap(({ applicationDate, applicationRef }) =>
    applicationDate ? [{ date: applicationDate, ref: applicationRef }] : [],
  );
  return found ?? null;
}

/** Each certificate's application, of its events and assessments of any status. */
export function applicationsFrom(
  certificates: readonly Certificate[],
  events: readonly IncentiveEventRow[],
  assessments: readonly IncentiveAssessmentRow[],
): Map<string, Application> {
  // Events are narrowed to the active ones here, assessments later in assessmentApplication.
  const eventsOf = Map.groupBy(activeOf(events), ({ certificateId }) => certificateId);
  const assessmentsOf = Map.groupBy(assessments, ({ certificateId }) => certificateId);
  // A certificate without events or assessments still gets an entry, worked out from an empty list
  // and null.
  return new Map(
    certificates.map((certificate) => [
      certificate.id,
      applicationOf({
        certificate,
        events: (eventsOf.get(certificate.id) ?? []).map(toLifecycleEvent),
        assessmentApplication: assessmentApplication(assessmentsOf.get(certificate.id) ?? []),
      }),
    ]),
  );
}

/**
 * Reads the events and assessments of all the certificates with one call each, so pass a whole
 * list here instead of looping over it.
 */
export function applicationsOf(db: Db, certificates: readonly Certificate[]): Map<string, Application> {
  const filter = { certificateIds: certificates.map(({ id }) => id) };
  return applicationsFrom(
    certificates,
    listIncentiveEvents(db, filter),
    listIncentiveAssessments(db, filter),
  );
}

export const applicationDateOf = (db: Db, certificate: Certificate): string | null =>
  applicationsOf(db, [certificate]).get(certificate.id)?.date ?? null;
