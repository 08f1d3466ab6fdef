// What has happened to certificates: when they were applied for, completed, transferred or cancelled.
import type { Decimal } from '#shared/money/decimal.ts';
import { minorToLira } from '#shared/money/minor.ts';
import type { LifecycleEvent } from '#shared/tesvik/yatirim/yasam/events.ts';
import { applicationOf } from '#shared/tesvik/yatirim/yasam/lifecycle.ts';
import { type CertificateLife, certificateLife, spendingEnd } from '#shared/vergi/tesvik/certificate-life.ts';
import type { Db } from '../../db/connection.ts';
import type { IncentiveCertificateRow } from '../../db/stores/tesvik/yatirim/certificates.ts';
import {
  type KvCertificateTermsRow,
  listKvCertificateTerms,
} from '../../db/stores/tesvik/yatirim/contribution.ts';
import {
  type IncentiveAssessmentRow,
  type IncentiveEventRow,
  listIncentiveAssessments,
  listIncentiveEvents,
} from '../../db/stores/tesvik/yatirim/lifecycle.ts';
import type { CountedDays, DayOf } from '../../db/stores/tesvik/yatirim/spendings.ts';

export type Application = ReturnType<typeof applicationOf>;
type Certificate = Pick<
  IncentiveCertificateRow,
  'id' | 'applicationDate' | 'issueDate' | 'status' | 'endDate' | 'revisionDate' | 'completionVisaDate'
>;

/**
 * Keeps the order of the rows, on which assessmentApplication relies.
 */
export const activeOf = <Row extends { status: string }>(rows: readonly Row[]): Row[] =>
  rows.filter(({ status }) => status === 'aktif');

export const toLifecycleEvent = ({ amountMinor, ...event }: IncentiveEventRow): LifecycleEvent => ({
  ...event,
  amount: minorToLira(amountMinor),
});

/** The application as an assessment from before the certificate tells it. */
export function assessmentApplication(assessments: readonly IncentiveAssessmentRow[]) {
  // The first active assessment with an application date decides, in the order given. Date and
  // reference come from the same row, so they can't be mixed from two.
  const [found] = activeOf(assessments).flatMap(({ applicationDate, applicationRef }) =>
    applicationDate ? [{ date: applicationDate, ref: applicationRef }] : [],
  );
  return found ?? null;
}

/**
 * The life as certificateLife works it out, together with the application it started from and the
 * recalls among its events.
 */
export interface RecordedLife extends CertificateLife {
  application: Application;
  /** What was asked back of its supports each time; none stands for all. */
  recalls: readonly (Decimal | null)[];
}

interface LifeSources {
  /** Events and assessments of any status. */
  events: readonly IncentiveEventRow[];
  assessments: readonly IncentiveAssessmentRow[];
  /**
   * Unlike the other two, these are used without a look at their status.
   */
  terms: readonly KvCertificateTermsRow[];
}

/** What has happened to each certificate, of all that is recorded of it. */
export function livesFrom(
  certificates: readonly Certificate[],
  { events, assessments, terms }: LifeSources,
): Map<string, RecordedLife> {
  // Inactive events must go before the grouping, since both the life and the recalls are read from
  // these lists. Assessments are grouped whole, as assessmentApplication filters them itself.
  const eventsOf = Map.groupBy(activeOf(events), ({ certificateId }) => certificateId);
  const assessmentsOf = Map.groupBy(assessments, ({ certificateId }) => certificateId);
  // If a certificate had two rows, the later one would win.
  const transfers = new Map(terms.map(({ certificateId, transferDate }) => [certificateId, transferDate]));
  return new Map(
    certificates.map((certificate) => {
      const own = (eventsOf.get(certificate.id) ?? []).map(toLifecycleEvent);
      // Has to come before the life, which takes its date as the day of application.
      const application = applicationOf({
        certificate,
        events: own,
        assessmentApplication: assessmentApplication(assessmentsOf.get(certificate.id) ?? []),
      });
      const life = certificateLife({
        certificate,
        appliedOn: application.date,
        transferDate: transfers.get(certificate.id) ?? null,
        events: own,
      });
      // An event without an amount stays in the list as null instead of being skipped: recalls of
      // 100 and of everything give [100, null].
      const recalls = own.flatMap(({ kind, amount }) => (kind === 'geri_alma' ? [amount] : []));
      return [certificate.id, { ...life, application, recalls }];
    }),
  );
}

/**
 * Reads each kind of record once for all certificates together, so callers with many should use
 * this and not lifeOf in a loop.
 */
export function livesOf(db: Db, certificates: readonly Certificate[]): Map<string, RecordedLife> {
  const filter = { certificateIds: certificates.map(({ id }) => id) };
  return livesFrom(certificates, {
    events: listIncentiveEvents(db, filter),
    assessments: listIncentiveAssessments(db, filter),
    terms: listKvCertificateTerms(db, filter),
  });
}

export function lifeOf(db: Db, certificate: Certificate): RecordedLife {
  const life = livesOf(db, [certificate]).get(certificate.id);
  // livesFrom sets an entry for each certificate it is given, so this only satisfies the type of
  // Map.get.
  if (!life) throw new Error('A certificate without its life');
  return life;
}

/** Between which days the certificates' spendings count, as the queries take them. */
export function countedDaysOf(lives: ReadonlyMap<string, CertificateLife>): CountedDays {
  // Builds an object from certificate id to day. A certificate without such a day gets no key at
  // all, so a missing key means that no day is known on that side.
  const days = (dayOf: (life: CertificateLife) => string | null | undefined): DayOf =>
    Object.fromEntries(
      [...lives].flatMap(([id, life]) => {
        const day = dayOf(life);
        return day ? [[id, day]] : [];
      }),
    );
  // Counting starts on the day of application and ends on the day that spendingEnd finds, if it
  // finds one.
  return { first: days(({ appliedOn }) => appliedOn), last: days((life) => spendingEnd(life)?.day) };
}
