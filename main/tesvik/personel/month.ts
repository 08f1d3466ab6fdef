// A company's month of R&D work: whose time counts, how much of it, and whether the support staff fits its quota.
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type ArgeMatrisSatiri,
  type argeBordroMatris,
  MOST_MATRIX_ROWS,
} from '#shared/contracts/tesvik/personel/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { weekStart } from '#shared/dates/iso-date.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { type Decimal, decimalText, roundTo, toRatio, ZERO } from '#shared/money/decimal.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { supportSpan, wasNeverSupported } from '#shared/tesvik/arge/supported-project.ts';
import { computeFullTimeEquivalent, evaluateQuota, type QuotaResult } from '#shared/tesvik/personel/quota.ts';
import {
  ARGE_PATHWAYS,
  ARGE_TIME_CATEGORY_LABELS,
  isArgeDesignRole,
  isProjectWork,
} from '#shared/tesvik/personel/records.ts';
import {
  applyRemoteCap,
  type RemoteGroup,
  type RemoteRatios,
  remoteDecisionVersions,
  resolveRemoteRatios,
} from '#shared/tesvik/personel/remote.ts';
import {
  employedRange,
  employmentOf,
  overlap,
  rangeOf,
  type StatusSegment,
  segmentsOf,
  statusInMonth,
} from '#shared/tesvik/personel/segments.ts';
import {
  type CoverageRatio,
  checkDayCapacity,
  coverageRatio,
  type DayRecord,
  daysOf,
  isClosedOn,
  isOfOtherLaw,
  type MonthlyTime,
  monthlyTimeOf,
  normalMinutes,
  type ScopeProject,
  type ScopeWorkplace,
  type TimeIssue,
  warning,
  wasAcceptedOn,
} from '#shared/tesvik/personel/time.ts';
import { openWageText } from '#shared/tesvik/teknokent/window.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listResearchProjects } from '../../db/stores/tesvik/arge/records.ts';
import {
  type ArgePersonRow,
  type ArgeStatusPeriodRow,
  listArgeDayRecords,
  listArgePersonnel,
  listArgeStatusPeriods,
  listPaidArgePeople,
} from '../../db/stores/tesvik/personel/records.ts';
import { listTgbRegistrations, zoneReader } from '../../db/stores/tesvik/teknokent/records.ts';
import { certifiedWorkplaces } from '../arge/certificates.ts';
import { isOfCenter } from '../arge/expense-context.ts';
import { byPerson, namesOf } from './views.ts';

/**
 * Builds one company's month person by person, then settles what belongs to everybody together.
 * loadStaffMonth reads the staff in batches, lets monthlyTimeOf sort each person's minutes and
 * adds the warnings of ownIssues. Only when the whole staff is in hand does applyRemoteCap run,
 * because its limit is held by groups and not by persons; coverage comes after it, since the cap
 * can change the minutes. The finished StaffMonth feeds quotasOf and buildMatrix, and the latter
 * turns one page of it into text for the wire.
 */
export interface PersonMonth {
  person: ArgePersonRow;
  status: ArgeStatusPeriodRow | null;
  segments: StatusSegment<ArgeStatusPeriodRow>[];
  /**
   * Days of the person's employed range in the month that no status record covers; ownIssues lists
   * them in a warning once there are day records.
   */
  gaps: string[];
  /**
   * Days of the month itself. Those of the week before the 1st are read too, but handed only to
   * monthlyTimeOf.
   */
  records: readonly DayRecord[];
  /**
   * The time after the remote cap, or the time as first computed where the cap returned none for
   * this person.
   */
  time: MonthlyTime;
  coverage: CoverageRatio;
  /**
   * Answers false for the whole month once a record names another workplace than the person's
   * present one.
   */
  isClosedOn(day: string): boolean;
}

/**
 * The month of everybody, not of one page: the cap's groups and the quotas hold only for the full
 * list. The lookups of names, projects and workplaces travel along so that later steps needn't
 * read them again.
 */
export interface StaffMonth {
  period: string;
  people: PersonMonth[];
  ratios: RemoteRatios;
  groups: RemoteGroup[];
  names: ReturnType<typeof namesOf>;
  projects: ReadonlyMap<string, ScopeProject>;
  workplaces: ReadonlyMap<string, ScopeWorkplace & { name: string }>;
}

/** So many people's days are read within one frame. */
const PEOPLE_AT_ONCE = 40;

/**
 * A single day is asked as a range that begins and ends on it, so overlap deals with open ends as
 * well. The first match is enough, as requireFreePeriod refuses overlapping active periods of one
 * person on saving. Null means a day without a status.
 */
const statusOn = (statuses: readonly ArgeStatusPeriodRow[], date: string) =>
  statuses.find((one) => overlap(rangeOf(one), { from: date, to: date })) ?? null;

/** Why work on a project of the company's other place is left open; none while everybody works on those of his own. */
export function otherLawText(
  { pathway }: Pick<ArgePersonRow, 'pathway'>,
  records: readonly DayRecord[],
  projects: ReadonlyMap<string, ScopeProject>,
): string | null {
  // Counts records, not days: two entries on one day make two. Work outside projects and records
  // whose project isn't found drop out before the law is asked.
  const { length } = records.filter(({ projectId, category, workDate }) => {
    const project = isProjectWork(category) && projects.get(projectId ?? '');
    return project && isOfOtherLaw(pathway, project, workDate);
  });
  if (!length) return null;
  // The two texts mirror each other: a technopark person with work on a centre's project, or a
  // centre person with work on a technopark project.
  return pathway === '4691'
    ? `${length} süre kaydı Ar-Ge ya da tasarım merkezinin projesinde, personel ise teknokentte kayıtlı; süre doğrulanamadı. Proje teknokentte de kabul edildiyse kabulünü kaydedin; personel o günler merkezde çalıştıysa merkez için ayrı bir personel kaydı açın.`
    : `${length} süre kaydı teknokent projesinde, personel ise merkezde kayıtlı; süre doğrulanamadı. Projeyi merkez de yürütüyorsa yararlanıcı yolunu belirleyin; personel o günler teknokentte çalıştıysa teknokent için ayrı bir personel kaydı açın.`;
}

/** Why a technopark leaves work on its projects open, once for each project. */
export function openZoneTexts(
  { pathway }: Pick<ArgePersonRow, 'pathway'>,
  records: readonly DayRecord[],
  { projects, names }: Pick<StaffMonth, 'projects' | 'names'>,
): string[] {
  // Only the technopark pathway has zone questions; the others leave with an empty list, which
  // ownIssues can spread as it is.
  if (pathway !== '4691') return [];
  const texts = records.flatMap(({ projectId, category, workDate }) => {
    const project = isProjectWork(category) ? projects.get(projectId ?? '') : undefined;
    // An archived project gets no zone here, because ownIssues already warns that its records
    // weren't counted.
    const zone = project?.status === 'arsiv' ? undefined : project?.zoneOn?.(workDate);
    return (zone && openWageText(`“${names.projectName(projectId)}” projesi`, zone, workDate)) ?? [];
  });
  // Twenty days on one project with the same text become one line; texts that differ stay apart.
  return [...new Set(texts)];
}

/**
 * Gathers the warnings that need the person, his statuses and the month's records together. It
 * changes no minutes; the caller appends the result to the issues that monthlyTimeOf has found.
 */
function ownIssues(
  person: ArgePersonRow,
  statuses: readonly ArgeStatusPeriodRow[],
  records: readonly DayRecord[],
  gaps: readonly string[],
  scope: Pick<StaffMonth, 'projects' | 'names'>,
): TimeIssue[] {
  const { projects } = scope;
  // The category doesn't matter here, unlike below: whatever record points to an archived project
  // is reported.
  const archived = records.filter(({ projectId }) => projects.get(projectId ?? '')?.status === 'arsiv');
  const employed = employmentOf(person);
  // Compared with the whole employment and not with the month, so a record before the hire or
  // after the exit is found by its own date.
  const outside = records.filter(({ workDate }) => !overlap(employed, { from: workDate, to: workDate }));
  // Archived projects are left out, or the same record would be reported under two headings.
  const unaccepted = records.filter(({ projectId, category, workDate }) => {
    const project = isProjectWork(category) && projects.get(projectId ?? '');
    return project && project.status !== 'arsiv' && !wasAcceptedOn(person.pathway, project, workDate);
  });
  const refused = records.filter(({ approvalState }) => approvalState === 'reddedildi');
  const ofOther = otherLawText(person, records, projects);
  // The order here is the order of the warnings. Each group with nothing to tell spreads an empty
  // list and leaves no trace.
  return [
    ...checkDayCapacity(records, (day) => normalMinutes(person, statusOn(statuses, day))),
    ...(gaps.length && records.length ? [warning(`Statü kaydı olmayan günler: ${gaps.join(', ')}.`)] : []),
    ...(outside.length
      ? [warning(`${outside.length} süre kaydı işe giriş ve çıkış tarihlerinin dışında; tarihleri düzeltin.`)]
      : []),
    ...(archived.length
      ? [
          warning(
            `${archived.length} süre kaydı arşivdeki bir projede; sayılmadı. Projesini düzeltin ya da kayıtları arşive alın.`,
          ),
        ]
      : []),
    ...(unaccepted.length
      ? [
          warning(
            `${unaccepted.length} süre kaydı o gün kabul edilmiş görünmeyen bir projede; sayılmadı. Projenin aşamasını düzeltin, iptal edildiyse sona erdiği günü de yazın: öncesi sayılır.`,
          ),
        ]
      : []),
    ...(ofOther ? [warning(ofOther)] : []),
    ...openZoneTexts(person, records, scope).map(warning),
    ...(refused.length
      ? [warning(`${refused.length} süre kaydının onayı reddedilmiş; süreleri kapsam dışı sayıldı.`)]
      : []),
  ];
}

/** Who became IT staff within a month, or after it, shares the other staff's limit there. */
export function isInformaticsIn(person: ArgePersonRow, period: string): boolean | null {
  // The dates are ISO text, so comparing them as strings compares them as dates.
  const { informatics, informaticsFrom } = person;
  const firstDay = employedRange(person, period)?.from ?? `${period}-01`;
  // The person's first employed day in the month decides. With a first day of 2024-03-01, a start
  // in IT on 2024-03-15 gives false for all of March, and one on 2024-03-01 keeps the stored
  // answer. Whoever is hired on 2024-03-10 and is IT staff from that same day isn't later than his
  // first day, so he keeps it too. A null answer, not yet known, passes through as null.
  return informatics && informaticsFrom && informaticsFrom > firstDay ? false : informatics;
}

/** Projects with what tells on which days work on them counts. */
function scopeProjects(
  db: Db,
  companyId: string,
  projects: ReadonlyMap<string, ScopeProject>,
): ReadonlyMap<string, ScopeProject> {
  const own = { companyIds: [companyId] };
  const registrationOf = zoneReader(db, own);
  // Holds the projects with a registration whatever its dates; the question for one day goes to
  // zoneOn.
  const registered = new Set(listTgbRegistrations(db, own).map(({ projectId }) => projectId));
  // Keyed by project, so if two links name the same project the later one in the list stands.
  const ends = new Map(
    listResearchProjects(db, companyId).map((link) => {
      // An open end becomes undefined, the same as for a project without a link.
      const endedOn = supportSpan(link).to ?? undefined;
      return [
        link.projectId,
        isOfCenter(link)
          ? { endedOn, carriedBy: 'merkez' as const }
          : {
              carriedBy: 'destek' as const,
              endedOn,
              supportedTo: endedOn,
              plannedTo: endedOn ? undefined : (link.endDate ?? undefined),
              unsupported: wasNeverSupported(link),
            },
      ];
    }),
  );
  // The link's facts are spread last. A project without a link spreads nothing and stays without
  // an end and a carrier.
  return new Map(
    [...projects].map(([id, { phase, status }]) => [
      id,
      {
        phase,
        status,
        // Asked day by day, because a registration needn't span the whole month.
        zoneOn: (date: string) => registrationOf(id, date),
        wasInZone: registered.has(id),
        ...ends.get(id),
      },
    ]),
  );
}

/**
 * Everybody who is employed or has time in the month: who has left still makes room for the others' remote work. In the
 * archive lies whoever has left, with the months before, and whoever was entered by mistake.
 */
export function* loadStaffMonth(
  db: Db,
  reader: ParameterReader,
  companyId: string,
  period: string,
): Steps<StaffMonth> {
  // What concerns the whole company is read once before the loop; only the day records, the bulk
  // of the data, are read batch by batch.
  const own = { companyIds: [companyId] };
  const [from, to] = [`${period}-01`, monthEnd(period)];
  const names = namesOf(db, companyId);
  const workplaces = certifiedWorkplaces(db, companyId, names.workplaces);
  const projects = scopeProjects(db, companyId, names.projects);
  const statusesOf = byPerson(listArgeStatusPeriods(db, { ...own, statuses: ['aktif'] }));
  const staff = listArgePersonnel(db, own);
  const paid = listPaidArgePeople(db, companyId, period);
  // Tells a leaver from a mistaken entry. An archived person needs an exit date or a saved
  // incentive for this month to be taken for somebody who was here.
  const wasHere = ({ id, status, exitDate }: ArgePersonRow) =>
    status === 'aktif' || exitDate !== null || paid.has(id);
  // Coverage is missing on purpose: computed now, it would rest on remote minutes that the cap may
  // still cut.
  const found: Omit<PersonMonth, 'coverage'>[] = [];
  // With 95 people the batches are 40, 40 and 15.
  for (let start = 0; start < staff.length; start += PEOPLE_AT_ONCE) {
    const some = staff.slice(start, start + PEOPLE_AT_ONCE);
    const recordsOf = byPerson(
      listArgeDayRecords(db, {
        personnelIds: some.map(({ id }) => id),
        statuses: ['aktif'],
        from: weekStart(from),
        to,
      }),
    );
    for (const person of some) {
      // The read begins with the week that holds the 1st. Its days before the month are split off
      // here and go to monthlyTimeOf as earlier ones, so they never enter the month's own records
      // or warnings.
      const records = recordsOf(person.id).filter(({ workDate }) => workDate >= from);
      const range = employedRange(person, period);
      // Day records alone are enough to be listed, even outside the employment, or the warning
      // about such days would have nobody to appear on. Without records both an employed range in
      // the month and wasHere are needed.
      if (!records.length && !(range && wasHere(person))) continue;
      const statuses = statusesOf(person.id);
      const { segments, gaps } = segmentsOf(statuses, range);
      const time = monthlyTimeOf(records, {
        pathway: person.pathway,
        workplaceId: person.workplaceId,
        employment: employmentOf(person),
        statusOn: (date) => statusOn(statuses, date),
        workplaces,
        projects,
        earlier: recordsOf(person.id).filter(({ workDate }) => workDate < from),
      });
      // Appended before the cap, so the time that goes into it already carries these warnings.
      time.issues.push(...ownIssues(person, statuses, records, gaps, { projects, names }));
      const place = workplaces.get(person.workplaceId ?? '');
      // Who came from another one within the month had his work there before.
      const hasMoved = records.some(({ workplaceId }) => workplaceId && workplaceId !== person.workplaceId);
      found.push({
        person,
        status: statusInMonth(statuses, period),
        segments,
        gaps,
        records,
        time,
        // The person's record knows only his present workplace. After a move its closing days say
        // nothing sure about the earlier part of the month, so no day is called closed then.
        isClosedOn: (day) => Boolean(place && !hasMoved && isClosedOn(place, day)),
      });
    }
    // Hands control back after each batch, so the driver can do other work before the next forty
    // are read.
    yield;
  }
  const ratios = resolveRemoteRatios(reader, period);
  // Must see the full list at once: everybody's time inside makes room for the remote work of his
  // group. Called per batch, it would measure against too few people.
  const { people: capped, groups } = applyRemoteCap(
    found.map(({ person, time }) => ({
      key: person.id,
      pathway: person.pathway,
      informatics: isInformaticsIn(person, period),
      time,
    })),
    ratios,
  );
  const people = found.map((month) => {
    // The person's id is the key in both directions, so the order of the capped result doesn't
    // matter.
    const time = capped.get(month.person.id) ?? month.time;
    return { ...month, time, coverage: coverageRatio(time) };
  });
  return { period, people, ratios, groups, names, projects, workplaces };
}

/**
 * Counts heads by their status in the month, so somebody who changed roles counts once. Of ten
 * people with seven in research or design roles, one in support and two without a status, the
 * counts are 7 and 1. The company's total headcount goes unchanged to each pathway.
 */
export function quotasOf(
  reader: ParameterReader,
  { people, period }: StaffMonth,
  totalPersonnelCount: number | null,
): QuotaResult[] {
  return ARGE_PATHWAYS.flatMap((pathway) => {
    const own = people.filter(({ person }) => person.pathway === pathway);
    // A pathway without people gets no quota at all, rather than one computed from zeros.
    if (!own.length) return [];
    const roles = own.flatMap(({ status }) => status?.role ?? []);
    const counts = {
      argeDesignCount: roles.filter(isArgeDesignRole).length,
      supportCount: roles.filter((role) => role === 'destek_personeli').length,
    };
    return [evaluateQuota(reader, period, pathway, counts, totalPersonnelCount)];
  });
}

/**
 * Sums what is booked on projects, which isn't the same as the covered minutes. Without projects
 * the sum is zero, not null.
 */
export const projectMinutes = ({ byProject }: MonthlyTime): Decimal =>
  [...byProject.values()].reduce((sum, minutes) => sum.plus(minutes), ZERO);

/** A hundredth of a minute is more than anybody reads. */
const minuteText = (minutes: Decimal): string => decimalText(roundTo(minutes, 2));

/**
 * Null stays null, for a ratio that couldn't be computed. A ratio of zero is still an object and
 * so becomes text.
 */
const ratioText = (ratio: Decimal | null) => ratio && decimalText(toRatio(ratio));

/**
 * An id without a name keeps its row under a dash, so its minutes don't vanish from the list.
 */
const minutesBy = <Key extends string>(
  minutes: ReadonlyMap<Key, Decimal>,
  labelOf: (key: Key) => string | null,
) => [...minutes].map(([id, sum]) => ({ id, label: labelOf(id) ?? '—', minutes: minuteText(sum) }));

/**
 * Decimals leave as text, so no digits are lost to floating point on the way. The rounding happens
 * only here; the full-time equivalent is computed from unrounded project minutes.
 */
function rowOf(
  reader: ParameterReader,
  { period, names }: StaffMonth,
  { person, status, segments, gaps, records, time, coverage }: PersonMonth,
): ArgeMatrisSatiri {
  const { id: personnelId, personRef, displayName, pathway } = person;
  return {
    personnelId,
    personRef,
    displayName,
    pathway,
    role: status?.role ?? null,
    segments: segments.map(({ from, to, days, status: part }) => ({
      from,
      to,
      days,
      role: part?.role ?? null,
    })),
    gaps,
    days: daysOf(records, `${period}-01`, monthEnd(period)),
    issues: time.issues,
    time: {
      covered: minuteText(time.covered),
      remoteCandidate: minuteText(time.remoteCandidate),
      remoteCovered: minuteText(time.remoteCovered),
      remoteExcess: minuteText(time.remoteExcess),
      unverified: minuteText(time.unverified),
      outOfScope: minuteText(time.outOfScope),
      byCategory: minutesBy(time.byCategory, (category) => ARGE_TIME_CATEGORY_LABELS[category]),
      byProject: minutesBy(time.byProject, names.projectName),
      byWorkplace: minutesBy(time.byWorkplace, names.workplaceName),
    },
    coverage: {
      lower: ratioText(coverage.lower),
      upper: ratioText(coverage.upper),
      coveredMinutes: minuteText(coverage.coveredMinutes),
      denominatorMinutes: minuteText(coverage.denominatorMinutes),
      unverifiedMinutes: minuteText(coverage.unverifiedMinutes),
    },
    fullTimeEquivalent: figuresToDto(computeFullTimeEquivalent(reader, period, projectMinutes(time))),
  };
}

/**
 * Wide enough to list remote decisions of other months beside the one shown.
 */
const ALL_TIME = ['2000-01-01', '2099-12-31'] as const;

/**
 * Loads the whole company even for a later page, since the groups, the quotas and the total depend
 * on everybody. Only the rows are cut.
 */
export function* buildMatrix(
  db: Db,
  set: ParameterSet,
  { companyId, period, totalPersonnelCount, offset }: InputOf<typeof argeBordroMatris>,
): Steps<ResultOf<typeof argeBordroMatris>> {
  const reader = new ParameterReader(set);
  // Passes the pauses between batches on to the caller and takes the finished month as its result.
  const month = yield* loadStaffMonth(db, reader, companyId, period);
  const { ratios, groups, people } = month;
  const ratio = ({ ratio: value, source, note }: RemoteRatios['other']) => ({
    ratio: decimalText(value),
    source,
    note,
  });
  // With 130 people and an offset of 100 the rows begin with the 101st person while the total
  // stays 130. An offset past the end gives no rows.
  return {
    period,
    rows: people.slice(offset, offset + MOST_MATRIX_ROWS).map((person) => rowOf(reader, month, person)),
    total: people.length,
    offset,
    remote: {
      period,
      informatics: ratio(ratios.informatics),
      other: ratio(ratios.other),
      versions: remoteDecisionVersions(reader, ...ALL_TIME),
      groups: groups.map((group) => ({
        pathway: group.pathway,
        group: group.group,
        insideMinutes: minuteText(group.insideMinutes),
        remoteMinutes: minuteText(group.remoteMinutes),
        allowedRemoteMinutes: group.allowedRemoteMinutes && minuteText(group.allowedRemoteMinutes),
        coveredRemoteMinutes: minuteText(group.coveredRemoteMinutes),
        ratio: decimalText(group.ratio),
      })),
    },
    quotas: figuresToDto(quotasOf(reader, month, totalPersonnelCount)),
  };
}
