// Which of a person's minutes the incentives count, and how many fit into a day.

import { weekStart } from '../../dates/iso-date.ts';
import { monthEnd, monthOf } from '../../dates/months.ts';
import { validOn } from '../../dates/span.ts';
import { D, type Decimal, ZERO } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { formatDate, formatDateTR } from '../../text/dates.ts';
import { formatNumber } from '../../text/display.ts';
import { type CertificateFile, type CertificateStanding, certificateOn } from '../arge/certificate.ts';
import { ACCEPTED_PROJECT_PHASES, type ProjectPhase, type WorkplaceKind } from '../destek/projects.ts';
import { type TgbDates, waivesWageOn, zoneSpan } from '../teknokent/window.ts';
import {
  ARGE_MINUTES_PER_DAY,
  ARGE_MINUTES_PER_HOUR,
  type ArgeApproval,
  type ArgeEducation,
  type ArgePathway,
  type ArgeRole,
  type ArgeTimeCategory,
  isAbsence,
  isProjectWork,
} from './records.ts';
import { type DateRange, overlap } from './segments.ts';

export const ARGE_ISSUE_SEVERITIES = ['engel', 'uyari', 'bilgi'] as const;
export interface TimeIssue {
  severity: (typeof ARGE_ISSUE_SEVERITIES)[number];
  date: string | null;
  message: string;
}

export const warning = (message: string): TimeIssue => ({ severity: 'uyari', date: null, message });

export interface TimeSlice {
  workDate: string;
  category: ArgeTimeCategory;
  minutes: number;
}

export const sliceOf = ({ workDate, category, minutes }: TimeSlice): TimeSlice => ({
  workDate,
  category,
  minutes,
});

export interface DayCell {
  date: string;
  normal: number;
  overtime: number;
  /** In the order first met. */
  categories: ArgeTimeCategory[];
}

/** The days with records from the first to the last, both included. */
export function daysOf(slices: readonly TimeSlice[], from: string, to: string): DayCell[] {
  const days = new Map<string, DayCell>();
  for (const { workDate: date, category, minutes } of slices) {
    if (date < from || date > to) continue;
    const day = days.get(date) ?? { date, normal: 0, overtime: 0, categories: [] };
    day[category === 'fazla_calisma' ? 'overtime' : 'normal'] += minutes;
    if (!day.categories.includes(category)) day.categories.push(category);
    days.set(date, day);
  }
  return [...days.values()].sort((a, b) => a.date.localeCompare(b.date));
}

const NO_DAILY_MINUTES =
  'Personelin günlük normal çalışma süresi girilmediği için günlük toplam kontrolü yalnız 24 saat sınırıyla yapıldı.';

function dayIssue({ date, normal, overtime }: DayCell, dailyNormalMinutes: number | null): TimeIssue | null {
  const total = normal + overtime;
  if (total > ARGE_MINUTES_PER_DAY.value)
    return {
      severity: 'engel',
      date,
      message: `${formatDate(date)} günündeki süreler (proje, işyeri ve destek dağılımı dahil) toplam ${Math.floor(total / ARGE_MINUTES_PER_HOUR)} saat ${total % ARGE_MINUTES_PER_HOUR} dakikadır; bir gün 24 saati aşamaz.`,
    };
  if (dailyNormalMinutes === null)
    return normal > 0 ? { severity: 'bilgi', date, message: NO_DAILY_MINUTES } : null;
  if (normal <= dailyNormalMinutes) return null;
  return {
    severity: 'engel',
    date,
    message: `${formatDate(date)} günündeki normal süre ${normal} dakikadır; personelin günlük normal çalışma süresi ${dailyNormalMinutes} dakikadır. Birden fazla proje ya da işyeri arasındaki dağılım toplam çalışma süresini aşamaz; fazlası "Fazla çalışma" olarak girilmelidir.`,
  };
}

const ALL_DAYS = ['0000-01-01', '9999-12-31'] as const;

interface DailyHours {
  dailyNormalMinutes: number | null;
}

/** A student becomes a full-time researcher: the status of a day may know its hours better than the person's record. */
export const normalMinutes = (person: DailyHours, status: Partial<DailyHours> | null | undefined) =>
  status?.dailyNormalMinutes ?? person.dailyNormalMinutes;

export function checkDayCapacity(
  slices: readonly TimeSlice[],
  normalMinutesOn: (day: string) => number | null,
): TimeIssue[] {
  const issues = daysOf(slices, ...ALL_DAYS).flatMap((day) => dayIssue(day, normalMinutesOn(day.date)) ?? []);
  const noted = issues.findIndex(({ severity }) => severity === 'bilgi');
  return issues.filter(({ severity }, index) => severity === 'engel' || index === noted);
}

type CoverageClass = 'kapsama_girer' | 'uzaktan' | 'dogrulanamadi' | 'kapsam_disi' | 'fazla';

export function coverageOf(category: ArgeTimeCategory, pathway: ArgePathway): CoverageClass {
  switch (category) {
    case 'merkez_ici':
    case 'yillik_izin':
    case 'hafta_tatili':
    case 'genel_tatil':
      return 'kapsama_girer';
    case 'uzaktan':
      return 'uzaktan';
    case 'bolge_disi_zorunlu':
    case 'rapor':
    case 'egitim':
      return 'dogrulanamadi';
    case 'ders_verme':
    case 'mentorluk':
      return pathway === '5746' ? 'kapsama_girer' : 'kapsam_disi';
    case 'proje_disi':
      return 'kapsam_disi';
    case 'fazla_calisma':
      return 'fazla';
  }
}

export interface ScopeWorkplace {
  kind: WorkplaceKind;
  validFrom: string | null;
  validTo: string | null;
  /** Of the centres at this workplace; none while nobody has recorded one. */
  certificates?: readonly CertificateFile[];
}
export const isCenter = (kind: WorkplaceKind): boolean =>
  kind === 'arge_merkezi' || kind === 'tasarim_merkezi';

export interface ScopeProject {
  phase: ProjectPhase;
  status?: 'aktif' | 'arsiv';
  /** Its dates in the technopark where it was on a day; none outside one. */
  zoneOn?(date: string): TgbDates | undefined;
  /** The last day on which somebody supported it; none while it runs, and for projects of a centre. */
  supportedTo?: string | undefined;
  /** Its planned end, where no other one is recorded: whether somebody supports it beyond that, the records leave open. */
  plannedTo?: string | undefined;
  /** No centre carries it, and no institution has said yes. */
  unsupported?: boolean;
  /** A technopark has or had it, whatever became of the record. */
  wasInZone?: boolean;
  /** Who carries it under the research law; none while nobody has said so. */
  carriedBy?: 'merkez' | 'destek';
  /** The last day that its records name, whoever carries it. */
  endedOn?: string | undefined;
}

/** What was worked on a project before somebody cancelled it stays work on an accepted one, where the day is known. */
export function wasAcceptedOn(
  pathway: ArgePathway,
  { phase, zoneOn, endedOn, unsupported }: ScopeProject,
  date: string,
): boolean {
  if (phase !== 'iptal_edildi') return ACCEPTED_PROJECT_PHASES.includes(phase);
  const zone = pathway === '4691' ? zoneOn?.(date) : undefined;
  const end = zone ? zoneSpan(zone).to : endedOn;
  return !unsupported && Boolean(end && date <= end);
}

const endedText = (name: string, day: string): string =>
  `“${name}” projesi ${formatDateTR(day)} tarihinde sona erdi; sonrası teşvik dışıdır.`;

/** Why work on a cancelled project earns nothing on a day, whoever carried it; none where its end isn't known. */
export const cancelledBefore = (
  name: string,
  project: ScopeProject | undefined,
  date: string,
): string | null =>
  project?.phase === 'iptal_edildi' && project.endedOn && date > project.endedOn
    ? endedText(name, project.endedOn)
    : null;

/** Why a project that no centre carries earns nothing on a day: it had no support yet, or none any more. */
export const unsupportedOn = (
  name: string,
  project: ScopeProject | undefined,
  date: string,
): string | null => {
  if (project?.unsupported)
    return `“${name}” projesini destekleyen bir kurum yok; proje desteklenmeden teşvik doğmaz.`;
  return project?.supportedTo && date > project.supportedTo ? endedText(name, project.supportedTo) : null;
};

/** Why no centre's certificate carries the workplace's day; none when one does. */
export function uncertifiedOn(
  { certificates = [] }: Pick<ScopeWorkplace, 'certificates'>,
  date: string,
): CertificateStanding | null {
  const standings = certificates.map((file) => certificateOn(file, date));
  if (standings.some(({ state }) => state === 'gecerli')) return null;
  return standings.find(({ state }) => state === 'belirsiz') ?? standings[0] ?? null;
}

/** Whether the workplace had not opened yet on a day of the month, or its centre had no certificate, or it had lost it. */
export function isClosedOn(workplace: ScopeWorkplace, date: string): boolean {
  if (!validOn(workplace, date)) return true;
  const uncertified = isCenter(workplace.kind) ? uncertifiedOn(workplace, date) : null;
  return (
    uncertified !== null &&
    (uncertified.state === 'iptal' || uncertifiedOn(workplace, monthEnd(monthOf(date))) === null)
  );
}

/** Why the centres that carry the workplace's day may have lost what the law grants; none where one hasn't. */
export function shortageOn({ certificates = [] }: Pick<ScopeWorkplace, 'certificates'>, date: string) {
  const doubts = certificates
    .filter((file) => certificateOn(file, date).state === 'gecerli')
    .map((file) => file.shortageOn?.(date) ?? null);
  return doubts.includes(null) ? null : (doubts[0] ?? null);
}

/**
 * A technopark waives the wages of its own projects and a centre those of its own. Whoever helps out in the other one was
 * there that day, or has the wrong project.
 */
export function isOfOtherLaw(
  pathway: ArgePathway,
  { zoneOn, wasInZone, carriedBy }: ScopeProject,
  date: string,
): boolean {
  const zone = zoneOn?.(date);
  return pathway === '4691'
    ? carriedBy === 'merkez' && !zone && !wasInZone
    : !carriedBy && zone !== undefined && waivesWageOn(zone, date) === true;
}

/** Whether the law covers work at this workplace and on this project; none when the records don't tell. */
export function inScopeOf(
  pathway: ArgePathway,
  workplace: ScopeWorkplace | null,
  project: ScopeProject | null,
  date: string,
): boolean | null {
  if (project && !wasAcceptedOn(pathway, project, date)) return false;
  const zone = pathway === '4691' ? project?.zoneOn?.(date) : undefined;
  const ofZone = zone ? waivesWageOn(zone, date) : true;
  if (ofZone === false) return false;
  if (!workplace || project?.status === 'arsiv') return null;
  const { kind } = workplace;
  if (!validOn(workplace, date)) return false;
  const isOwn = !project || !isOfOtherLaw(pathway, project, date);
  if (pathway === '4691')
    return kind === 'teknokent_subesi' ? (isOwn ? ofZone : null) : kind === 'diger' ? null : false;
  if (isCenter(kind)) {
    const uncertified = uncertifiedOn(workplace, date);
    return uncertified ? (uncertified.state === 'iptal' ? false : null) : isOwn || null;
  }
  return kind === 'teknokent_subesi' || unsupportedOn('', project ?? undefined, date) ? false : null;
}

export interface MonthlyTime {
  covered: Decimal;
  remoteCandidate: Decimal;
  remoteCovered: Decimal;
  remoteExcess: Decimal;
  unverified: Decimal;
  outOfScope: Decimal;
  /** Records of remote work that count, although nobody has written down the technopark's yes. */
  unapproved: number;
  issues: TimeIssue[];
  byCategory: Map<ArgeTimeCategory, Decimal>;
  /** By the project's id; only work on it. */
  byProject: Map<string, Decimal>;
  byWorkplace: Map<string, Decimal>;
}

export interface DayRecord extends TimeSlice {
  projectId: string | null;
  workplaceId: string | null;
  approvalState: ArgeApproval | null;
  approvalDate: string | null;
}

/** Whether the manager's yes to work outside the zone was still to come on its day. */
const isPendingApproval = ({ approvalState, approvalDate, workDate }: DayRecord): boolean =>
  approvalState === 'bekliyor' ||
  (approvalState === 'onaylandi' && approvalDate !== null && approvalDate > workDate);

export interface TimeContext {
  pathway: ArgePathway;
  /** The person's own, for days off and for work that names none. */
  workplaceId: string | null;
  /** Time beyond it proves nothing: either its day or the employment's end is wrong. */
  employment?: DateRange;
  /** What the person was on the day. */
  statusOn(date: string): { role: ArgeRole; educationLevel: ArgeEducation | null } | null;
  workplaces: ReadonlyMap<string, ScopeWorkplace>;
  projects: ReadonlyMap<string, ScopeProject>;
  /** Days of the month's first week that lie in the month before. */
  earlier?: readonly DayRecord[];
}

export const TEACHING_MINUTES_PER_WEEK = defined(
  480,
  '5746 sayılı Kanun md. 3/2: ders verme ve mentorluk haftada 8 saate kadar sayılır.',
  '2016-03-01',
);

const isTeaching = (category: ArgeTimeCategory) => category === 'ders_verme' || category === 'mentorluk';

/** Only doctors' lessons count, and only researchers' and designers' advice. A missing record excludes nobody. */
const mayTeach = (category: ArgeTimeCategory, status: ReturnType<TimeContext['statusOn']>): boolean =>
  category === 'ders_verme'
    ? (status?.educationLevel ?? 'doktora') === 'doktora'
    : status?.role !== 'destek_personeli';

function classOf(record: DayRecord, workplaceId: string | null, context: TimeContext): CoverageClass {
  const { category, workDate, projectId, approvalState } = record;
  const { pathway, workplaces, projects } = context;
  const status = context.statusOn(workDate);
  const coverage = coverageOf(category, pathway);
  if (coverage === 'fazla' || coverage === 'kapsam_disi') return coverage;
  if (approvalState === 'reddedildi' || status?.role === 'kapsam_disi') return 'kapsam_disi';
  const { employment } = context;
  if (employment && !overlap(employment, { from: workDate, to: workDate })) return 'dogrulanamadi';
  if (isTeaching(category) && !mayTeach(category, status)) return 'kapsam_disi';
  const project = isProjectWork(category) && projectId ? projects.get(projectId) : null;
  const workplace = workplaceId ? workplaces.get(workplaceId) : null;
  const inScope = inScopeOf(pathway, workplace ?? null, project ?? null, workDate);
  if (inScope === false) return 'kapsam_disi';
  // Work outside the zone counts only with its manager's approval (4691 geç. md. 2).
  const isPending = coverage === 'uzaktan' && isPendingApproval(record);
  return inScope === null || isPending ? 'dogrulanamadi' : coverage;
}

/** What was refused, and what belongs to an archived project, is no project's time. */
const countsForProject = (
  { category, projectId, approvalState }: DayRecord,
  { projects }: Pick<TimeContext, 'projects'>,
): boolean =>
  isProjectWork(category) &&
  approvalState !== 'reddedildi' &&
  projects.get(projectId ?? '')?.status !== 'arsiv';

const asDecimals = <Key>(minutes: ReadonlyMap<Key, number>) =>
  new Map([...minutes].map(([key, sum]) => [key, D(sum)]));

export const unapprovedText = (records: number): string =>
  `${records} uzaktan çalışma kaydında yönetici şirketin onayı yazılmamış; onaysız süre teşvike girmez.`;

const hours = (minutes: number) => formatNumber(D(minutes).div(ARGE_MINUTES_PER_HOUR), 1);

/** A person's month before the cap on remote work. Takes its days in their order. */
export function monthlyTimeOf(records: readonly DayRecord[], context: TimeContext): MonthlyTime {
  const sums = { kapsama_girer: 0, uzaktan: 0, dogrulanamadi: 0, kapsam_disi: 0, fazla: 0 };
  const byCategory = new Map<ArgeTimeCategory, number>();
  const byProject = new Map<string, number>();
  const byWorkplace = new Map<string, number>();
  const add = <Key>(map: Map<Key, number>, key: Key, minutes: number) =>
    map.set(key, (map.get(key) ?? 0) + minutes);
  const placeOf = ({ workplaceId }: DayRecord) => workplaceId ?? context.workplaceId;
  const taught = new Map<string, number>();
  /** What the week has no more room for. */
  const beyondWeek = (record: DayRecord, coverage: CoverageClass): number => {
    if (!isTeaching(record.category) || coverage !== 'kapsama_girer') return 0;
    const week = weekStart(record.workDate);
    const before = taught.get(week) ?? 0;
    add(taught, week, record.minutes);
    return Math.min(record.minutes, Math.max(0, before + record.minutes - TEACHING_MINUTES_PER_WEEK.value));
  };
  for (const record of context.earlier ?? []) beyondWeek(record, classOf(record, placeOf(record), context));
  let untaught = 0;
  const ofDaysOff = { ...sums };
  const uncertified = new Set<string>();
  let unapproved = 0;
  let approvedLater = 0;
  for (const record of records) {
    const { category, minutes, projectId, workDate } = record;
    const workplaceId = placeOf(record);
    const coverage = classOf(record, workplaceId, context);
    const beyond = beyondWeek(record, coverage);
    untaught += beyond;
    sums[coverage] += minutes - beyond;
    if (coverage === 'uzaktan' && context.pathway === '4691' && !record.approvalState) unapproved++;
    if (category === 'uzaktan' && record.approvalState === 'onaylandi' && isPendingApproval(record))
      approvedLater++;
    sums.kapsam_disi += beyond;
    if (isAbsence(category)) ofDaysOff[coverage] += minutes;
    const place = workplaceId ? context.workplaces.get(workplaceId) : null;
    const reason =
      context.pathway === '5746' && place && isCenter(place.kind) && uncertifiedOn(place, workDate)?.reason;
    if (reason) uncertified.add(reason);
    add(byCategory, category, minutes);
    if (projectId && countsForProject(record, context)) add(byProject, projectId, minutes);
    if (workplaceId) add(byWorkplace, workplaceId, minutes);
  }
  // Days off are paid for the work: without any that counts they don't count either.
  const workOf = (coverage: CoverageClass) => sums[coverage] - ofDaysOff[coverage];
  if (!workOf('kapsama_girer') && !workOf('uzaktan')) {
    const instead = (['dogrulanamadi', 'kapsam_disi'] as const).find((coverage) => workOf(coverage) > 0);
    if (instead) {
      sums[instead] += sums.kapsama_girer;
      sums.kapsama_girer = 0;
    }
  }
  return {
    covered: D(sums.kapsama_girer),
    remoteCandidate: D(sums.uzaktan),
    remoteCovered: ZERO,
    remoteExcess: ZERO,
    unverified: D(sums.dogrulanamadi),
    outOfScope: D(sums.kapsam_disi),
    unapproved,
    issues: [
      ...[...uncertified].map(warning),
      ...(unapproved ? [warning(unapprovedText(unapproved))] : []),
      ...(approvedLater
        ? [
            warning(
              `${approvedLater} uzaktan çalışma kaydının onayı o günden sonra verilmiş; süreleri doğrulanamadı. Onay o günleri de kapsıyorsa onay tarihine kapsadığı ilk günü yazın.`,
            ),
          ]
        : []),
      ...(untaught
        ? [warning(`Ders verme ve mentorluğun haftada 8 saati aşan ${hours(untaught)} saati kapsam dışı.`)]
        : []),
    ],
    byCategory: asDecimals(byCategory),
    byProject: asDecimals(byProject),
    byWorkplace: asDecimals(byWorkplace),
  };
}

export interface CoverageRatio {
  /** With unverified time left out, and with it counted. */
  lower: Decimal | null;
  upper: Decimal | null;
  coveredMinutes: Decimal;
  denominatorMinutes: Decimal;
  unverifiedMinutes: Decimal;
  unapproved: number;
}

export function coverageRatio(time: MonthlyTime): CoverageRatio {
  const { unverified, unapproved } = time;
  const covered = time.covered.plus(time.remoteCovered);
  const all = covered.plus(time.remoteExcess).plus(unverified).plus(time.outOfScope);
  const known = { coveredMinutes: covered, unverifiedMinutes: unverified, unapproved };
  if (all.lte(0)) return { ...known, lower: null, upper: null, denominatorMinutes: ZERO };
  return {
    ...known,
    lower: covered.div(all),
    upper: covered.plus(unverified).div(all),
    denominatorMinutes: all,
  };
}
