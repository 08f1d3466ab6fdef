// Days that startups and owners of rights must not miss: a badge's renewal, a right's tasks, a fund's deadline.
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { assessBadge, isRenewed } from '#shared/tesvik/girisim/badge.ts';
import { GIRIS_YAKLASAN_GUN, girisDayDiff } from '#shared/tesvik/girisim/parameters.ts';
import { classifyDeadline, deadlinePhrase } from '#shared/tesvik/yatirim/deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listGirisBadges, listGirisIpTasks } from '../../db/stores/tesvik/girisim/records.ts';
import { awaitedTransfers } from '../ihracat/service-view.ts';
import { unrecordedDuties } from './arising.ts';
import { badgeInput } from './inputs.ts';
import { openDuties } from './open-duties.ts';
import { loadGirisParams } from './summary.ts';

const ACTIVE = { statuses: ['aktif'] } as const;
/**
 * Shared by the direct scan and the scheduled one, so both reconcile their alerts under the same
 * id.
 */
const SCAN = { id: 'girisim-sureleri', title: 'Girişim ve fikrî hak süre taraması' } as const;

interface Deadline {
  id: string;
  companyId: string;
  entityTable: DesiredAlert<'girisim-sureleri'>['entityTable'];
  /**
   * May be null when a record has no date yet; alertFor then makes no alert.
   */
  dueDate: string | null;
  /** Goes on with "12 gün sonra bitiyor". */
  subject: string;
  body: string;
}

function alertFor(
  { id, subject, dueDate, ...deadline }: Deadline,
  asOf: string,
): DesiredAlert<'girisim-sureleri'>[] {
  // Days left until the due date, negative once it has passed. Zero means due today, which is why
  // the next line tests the type and not the truth of the value.
  const days = dueDate && girisDayDiff(asOf, dueDate);
  // There is an upper bound but no lower one: a deadline three days past gives -3 and is still
  // told, for as long as its source lists it.
  if (!dueDate || typeof days !== 'number' || days > GIRIS_YAKLASAN_GUN) return [];
  return [
    {
      ...deadline,
      kind: 'tesvik_sure',
      severity: classifyDeadline(days) === 'kritik' ? 'kritik' : 'uyari',
      entityId: id,
      title: `${subject} ${deadlinePhrase(days)}`,
      dueDate,
    },
  ];
}

/** Told as soon as the benefit stands: the money is set aside with the return, long before it must be invested. */
function* unrecorded(db: Db, asOf: string): Steps<DesiredAlert<'girisim-sureleri'>[]> {
  // The filter below turns the arguments round and so counts the days since the deadline. Duties
  // far ahead therefore pass at once, and one drops out when its deadline lies more than
  // GIRIS_YAKLASAN_GUN days back. Severity again counts the days left.
  const duties = yield* unrecordedDuties(db, undefined, { set: loadGirisParams(db), today: asOf });
  return duties
    .filter(({ deadline }) => (girisDayDiff(deadline, asOf) ?? 0) <= GIRIS_YAKLASAN_GUN)
    .map(({ benefit, deadline, text, ...source }) => ({
      kind: 'tesvik_sure',
      severity: classifyDeadline(girisDayDiff(asOf, deadline) ?? 0) === 'kritik' ? 'kritik' : 'uyari',
      ...source,
      dueDate: deadline,
      title: `${benefit} girişim sermayesine yatırım gerektiriyor`,
      body: `${text} Yükümlülüğü kaydedin.`,
    }));
}

/** A badge that was cancelled or has a successor asks for no renewal. */
function badgeRenewals(db: Db, asOf: string): Deadline[] {
  const set = loadGirisParams(db);
  const badges = listGirisBadges(db, ACTIVE);
  return badges.flatMap((badge) => {
    const { id, companyId, name, renewalDueOn } = badge;
    const { state, validityEnd } = assessBadge(badgeInput(badge), set, asOf);
    // Successors are looked for among the company's active badges, as the list was read with
    // ACTIVE; the badge itself is in it too.
    const others = badges.filter((other) => other.companyId === companyId);
    // A badge has to have been granted, not be cancelled and have no successor to ask for a
    // renewal.
    if (badge.phase !== 'verildi' || state === 'iptal' || isRenewed(badge, others, set)) return [];
    // A renewal date typed into the record outranks the end of validity that assessBadge works
    // out.
    return {
      id,
      companyId,
      entityTable: 'giris_badges',
      dueDate: renewalDueOn ?? validityEnd,
      subject: `${name}: teknogirişim rozetinin yenileme süresi`,
      body: 'Yenileme başvurusunu yapın ve yeni tarihi rozet kaydına yazın.',
    };
  });
}

/**
 * Archived tasks are left out by the query and finished ones by the filter. A task without a date
 * passes here and is dropped by alertFor.
 */
const openTasks = (db: Db): Deadline[] =>
  listGirisIpTasks(db, ACTIVE)
    .filter(({ done }) => !done)
    .map(({ id, companyId, title, dueOn }) => ({
      id,
      companyId,
      entityTable: 'giris_ip_tasks',
      dueDate: dueOn,
      subject: `${title}: fikrî hak görevinin süresi`,
      body: 'Görevi yapın ve tamamlandığı tarihi yazın.',
    }));

/**
 * The remaining fields of a duty, its id and company among them, are carried over by the spread.
 */
const openObligations = (db: Db, asOf: string): Deadline[] =>
  openDuties(db, asOf).map(({ label, deadline, text, ...duty }) => ({
    ...duty,
    entityTable: 'giris_vc_obligations',
    dueDate: deadline,
    subject: `${label}: girişim sermayesi yatırımının süresi`,
    body: text,
  }));

/** A service's whole deduction depends on it (KVK md. 10/1-ğ). */
const openTransfers = (db: Db, asOf: string): Deadline[] =>
  awaitedTransfers(db, asOf).map(({ id, companyId, label, transferDeadline }) => ({
    id,
    companyId,
    entityTable: 'ihrac_service_exports',
    dueDate: transferDeadline,
    subject: `${label}: hizmet ihracatı kazancını Türkiye’ye getirme süresi`,
    body: `Kazancın tamamı ${formatDate(transferDeadline)} tarihine kadar transfer edilmezse satır indirime giremez.`,
  }));

function* dueAlerts(db: Db, asOf: string): Steps<DesiredAlert<'girisim-sureleri'>[]> {
  // These four sources share the Deadline shape, so that alertFor applies one window and one way
  // of wording to them.
  const deadlines = [
    ...badgeRenewals(db, asOf),
    ...openTasks(db),
    ...openObligations(db, asOf),
    ...openTransfers(db, asOf),
  ];
  // Unrecorded duties bypass alertFor because they have a window and a title of their own, and
  // they are the one source that works in steps.
  return [...deadlines.flatMap((deadline) => alertFor(deadline, asOf)), ...(yield* unrecorded(db, asOf))];
}

/**
 * Does the whole scan in one go, without pausing, for a caller that needs the alerts settled on
 * return.
 */
export const scanGirisAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, atOnce(dueAlerts(repo.db, asOf)));

export const girisAlertScanner: AlertScanner = {
  ...SCAN,
  *scan(repo, now) {
    // The inner yield* runs first, so the full set of alerts is gathered before reconciling
    // starts. The day is the local one, not the UTC day of the timestamp.
    return yield* scanInSteps(repo, SCAN, yield* dueAlerts(repo.db, localDateIso(now)));
  },
};
