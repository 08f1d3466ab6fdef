// The incentive on one wage, from the person's records of the month, and the results that are kept.

import { getTableName } from 'drizzle-orm';
import { z } from 'zod';
import { asEstimated } from '#shared/bordro/calculation.ts';
import { PAYROLL_PARAMETER_GROUPS } from '#shared/bordro/parameter-views.ts';
import { ARGE_SUPPORT_KEY, paysEmployersPremium } from '#shared/bordro/tesvik/incentives.ts';
import { FULL_MONTH } from '#shared/bordro/ucret/liste/earnings/part-of-month.ts';
import { incentiveName } from '#shared/bordro/uygunluk/catalog.ts';
import { employmentSpan } from '#shared/bordro/uygunluk/employment.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  type ArgeTesvikSonucu,
  type argeBordroHesapKaydet,
  type argeBordroHesaplar,
  argeBordroUcretTesvik,
  MOST_RUNS,
} from '#shared/contracts/tesvik/personel/views.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { isWorkingDay } from '#shared/dates/due-day.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd } from '#shared/dates/months.ts';
import { daysHeld, holdsIn, monthSpan, NEVER } from '#shared/dates/span.ts';
import { propagate } from '#shared/money/combine.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor, minorToLira } from '#shared/money/minor.ts';
import { type Basis, basisJson, outdatedBy, storedBasis } from '#shared/money/settled.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { supportSpan, wasNeverSupported } from '#shared/tesvik/arge/supported-project.ts';
import { IF_FINISHED, WORKPLACE_KIND_LABELS } from '#shared/tesvik/destek/projects.ts';
import { sharedExemption } from '#shared/tesvik/personel/exemption-part.ts';
import { ARGE_STAFF_CODES } from '#shared/tesvik/personel/parameters.ts';
import type { QuotaResult } from '#shared/tesvik/personel/quota.ts';
import { isProjectWork } from '#shared/tesvik/personel/records.ts';
import { employedRange, employmentOf } from '#shared/tesvik/personel/segments.ts';
import {
  cancelledBefore,
  inScopeOf,
  isCenter,
  shortageOn,
  uncertifiedOn,
  unsupportedOn,
} from '#shared/tesvik/personel/time.ts';
import { calculateWageIncentive, incentiveRateText } from '#shared/tesvik/personel/wage.ts';
import { wageCoverageOf } from '#shared/tesvik/personel/wage-share.ts';
import { outsideWageSpan, wageSpan, waivesWageOn } from '#shared/tesvik/teknokent/window.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import { argeIncentiveRuns } from '../../db/schema/index.ts';
import { listRecordsOfPerson } from '../../db/stores/bordro/sgk-staff.ts';
import { declaredIncentive } from '../../db/stores/bordro/sgk-usage.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { listResearchProjects } from '../../db/stores/tesvik/arge/records.ts';
import { listTimeAllocations } from '../../db/stores/tesvik/personel/grants.ts';
import {
  type ArgePersonRow,
  type ArgeRunRow,
  type CountingArgeRun,
  countArgeIncentiveRuns,
  isPaidRun,
  listArgeDayRecords,
  listArgeIncentiveRuns,
  listArgePersonnel,
  listCountingArgeRuns,
  staffMonthsOutside,
} from '../../db/stores/tesvik/personel/records.ts';
import { listTgbRegistrations } from '../../db/stores/tesvik/teknokent/records.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { certifiedWorkplaces } from '../arge/certificates.ts';
import { isOfCenter } from '../arge/expense-context.ts';
import { shownStatuses } from '../destek/projects.ts';
import { requirePerson } from './guards.ts';
import {
  isInformaticsIn,
  loadStaffMonth,
  openZoneTexts,
  otherLawText,
  type PersonMonth,
  quotasOf,
  type StaffMonth,
} from './month.ts';
import { namesOf } from './views.ts';

export type IncentiveInput = InputOf<typeof argeBordroUcretTesvik>;

const NOT_ALLOCATED = 'Bu personelin dönemdeki proje süreleri henüz bir hibe ya da desteğe tahsis edilmemiş.';
const ALLOCATED =
  'Bu personelin dönemdeki proje süreleri bir desteğe tahsis edilmiş. Aynı ücret hem hibe giderine hem de vergi / prim teşvikine konu oluyorsa hibe gider kalemlerinde netleştirme gerekebilir; netleştirme kuralı kurum yönergesindendir ve burada otomatik uygulanmadı, teşvik tutarı hibe giderinden düşülmedi.';

/** Whether the person's project time is already paid for by a support. */
export function hibeKontrol(
  db: Db,
  companyId: string,
  personRef: string,
  from: string,
  to: string,
): ArgeTesvikSonucu['grant'] {
  const bySupport = Map.groupBy(
    listTimeAllocations(db, companyId, personRef, from, to),
    ({ supportId }) => supportId,
  );
  const items = [...bySupport].map(([supportId, shares]) => {
    const known = shares.flatMap(({ resolvedMinor }) => resolvedMinor ?? []);
    return {
      supportId,
      supportTitle: shares[0]?.supportTitle ?? supportId,
      benefitKind: shares[0]?.benefitKind ?? '-',
      allocatedMinor: known.length ? known.reduce((sum, minor) => sum + minor, 0) : null,
    };
  });
  return { allocated: items.length > 0, items, message: items.length ? ALLOCATED : NOT_ALLOCATED };
}

const PAYROLL_VALUES = PAYROLL_PARAMETER_GROUPS.flatMap(({ codes }) => codes);

const minorOf = ({ value }: Figure) => value && decimalToMinor(value);

export interface Outcome {
  result: ArgeTesvikSonucu;
  amounts: Record<
    'coveredWageMinor' | 'cappedWageMinor' | 'taxBasisMinor' | 'withholdingMinor' | 'sgkSupportMinor',
    number | null
  >;
  /** What the person's records gave for it. */
  basis: Basis;
}

const RATE = 'teşvik oranı';
const COVERED = 'kapsanan sürenin payı';
const DAYS = 'iş günlerinin süre kaydı';
const ALL_DAYS = 'tam';
const EMPLOYED = 'işe giriş ve çıkışa göre gün sayısı';
const EXEMPTION = 'asgari ücret istisnasındaki payı';
const QUOTA = 'destek personeli kotası';
const LEAST_STAFF = 'merkezin üç aylık asgari personeli';
const OTHER_INCENTIVE = 'bildirgede kullanılan başka prim teşviki';

/** What has paid the employer's premium of the person's month beside this support. */
function otherPremiumIncentive(db: Db, { sgkEmployeeId }: ArgePersonRow, period: string): string | null {
  const records = sgkEmployeeId ? listRecordsOfPerson(db, sgkEmployeeId) : [];
  // Who was hired again or moved has another record in the months since.
  const own = records.filter(
    (record) => record.id === sgkEmployeeId && holdsIn(employmentSpan(record), period),
  );
  const used = (own.length ? own : records)
    .map(({ id }) => declaredIncentive(db, id, period))
    .find((key) => key && key !== ARGE_SUPPORT_KEY && paysEmployersPremium(key));
  return used ? `${incentiveName(used)} (${used})` : null;
}

/** Only that of support staff has a quota. */
const quotaOf = (
  reader: ParameterReader,
  month: StaffMonth,
  { person: { pathway }, status }: PersonMonth,
  headcount: () => number | null,
): QuotaResult | undefined =>
  status?.role === 'destek_personeli'
    ? quotasOf(reader, month, headcount()).find((one) => one.pathway === pathway)
    : undefined;

/** Why the person's centre had too little staff in the month's quarter. */
export function shortageOf({ workplaces, period }: StaffMonth, { pathway, workplaceId }: ArgePersonRow) {
  const place = pathway === '5746' && workplaceId ? workplaces.get(workplaceId) : null;
  return place ? shortageOn(place, `${period}-01`) : null;
}

/** What a person's records of a month give for the incentive. */
function recordedBasis(
  db: Db,
  reader: ParameterReader,
  month: StaffMonth,
  person: ArgePersonRow,
  headcount: () => number | null,
): Basis {
  const { people, period } = month;
  const { id, pathway } = person;
  const own = people.find((other) => other.person.id === id);
  const shared = sharedExemption(people, id, period);
  const { lower = 0, unrecordedDays = 0, statuslessDays = 0, shortDays = 0 } = own ? wageCoverageOf(own) : {};
  const lacking = unrecordedDays + statuslessDays + shortDays;
  return {
    [OTHER_INCENTIVE]: otherPremiumIncentive(db, person, period) ?? 'yok',
    [RATE]: incentiveRateText(reader, { pathway, period, status: own?.status ?? null }),
    [COVERED]: formatPercent(lower ?? 0, 2),
    [DAYS]: lacking ? `${lacking} günde eksik` : ALL_DAYS,
    [LEAST_STAFF]: shortageOf(month, person) ? 'eksik' : 'tam',
    [QUOTA]: own && quotaOf(reader, month, own, headcount)?.excess ? 'aşılmış' : 'aşılmamış',
    [EMPLOYED]: String(daysEmployed(person, period) ?? ALL_DAYS),
    [EXEMPTION]: formatPercent(shared ? shared.to.minus(shared.from) : 1, 2),
  };
}

const endedOn = (what: string, day: string, how: string) =>
  `${what} ${formatDateTR(day)} tarihinde ${how}; sonrası teşvik dışıdır.`;

/** Why the last day of some days lies behind the person's employment, centre or technopark branch. */
function endBefore(
  { pathway, workplaceId, personRef, exitDate }: ArgePersonRow,
  workplaces: StaffMonth['workplaces'],
  day: string,
): string | null {
  if (exitDate && exitDate < day) return endedOn(personRef, exitDate, 'işten ayrıldı');
  const place = workplaceId && workplaces.get(workplaceId);
  if (!place) return null;
  if (place.validTo && place.validTo < day)
    return endedOn(`“${place.name}” işyeri`, place.validTo, 'kapandı');
  const end = pathway === '5746' ? uncertifiedOn(place, day) : null;
  return end?.state === 'iptal' ? end.reason : null;
}

/**
 * Why the whole month lies outside the person's employment, or behind the end of the centre or technopark branch. Then a
 * covered wage that the user has typed earns nothing either, unless there was work in another one.
 */
export function lostPlaceOf(
  db: Db,
  person: ArgePersonRow,
  { workplaces, period }: Pick<StaffMonth, 'workplaces' | 'period'>,
): string | null {
  const { id, pathway, personRef, hireDate, exitDate } = person;
  const [from, to] = [`${period}-01`, monthEnd(period)];
  if (hireDate && hireDate > to)
    return `${personRef} ${formatDateTR(hireDate)} tarihinde işe girdi; öncesi teşvik dışıdır.`;
  const reason = endBefore(person, workplaces, from);
  if (!reason || (exitDate && exitDate < from)) return reason;
  // A certificate may have been renewed within the month.
  if (!endBefore(person, workplaces, to)) return null;
  const worked = listArgeDayRecords(db, { personnelIds: [id], statuses: ['aktif'], from, to });
  const isElsewhere = worked.some(
    ({ workplaceId: other, workDate }) =>
      other && inScopeOf(pathway, workplaces.get(other) ?? null, null, workDate),
  );
  return isElsewhere ? null : reason;
}

const projectWork = (own: PersonMonth | undefined): PersonMonth['records'] =>
  own?.records.filter(({ projectId, category }) => projectId && isProjectWork(category)) ?? [];

/** Only projects whose acceptance in their technopark nobody has recorded. */
function awaitsAcceptance({ projects }: StaffMonth, own: PersonMonth | undefined): boolean {
  const work = own?.person.pathway === '4691' ? projectWork(own) : [];
  return (
    work.length > 0 &&
    work.every(({ projectId, workDate }) => {
      const zone = projects.get(projectId ?? '')?.zoneOn?.(workDate);
      return zone && !zone.acceptanceDate;
    })
  );
}

/** Why the month's project work may earn nothing: all of it lies behind the planned end of its supported project. */
function awaitsExtension({ names, projects, workplaces }: StaffMonth, own: PersonMonth | undefined) {
  const work = own?.person.pathway === '5746' ? projectWork(own) : [];
  const ends = work.map(({ projectId, workplaceId, workDate }) => {
    const place = workplaces.get(workplaceId ?? own?.person.workplaceId ?? '');
    const end = place && isCenter(place.kind) ? undefined : projects.get(projectId ?? '')?.plannedTo;
    return end && workDate > end
      ? `“${names.projectName(projectId)}” projesinin bitiş tarihi ${formatDateTR(end)}; sonraki çalışma sayılmadı. Süresi uzatıldıysa projenin bitiş tarihini düzeltin.`
      : null;
  });
  return ends.includes(null) ? null : (ends[0] ?? null);
}

/** Outside the centres no workplace tells that work counts, only who supports its project: the user has to say for which wage. */
function asksForWage({ projects, workplaces }: StaffMonth, own: PersonMonth | undefined): string | null {
  const work = own?.person.pathway === '5746' ? projectWork(own) : [];
  const { length } = work.filter(({ projectId, workplaceId, workDate }) => {
    const place = workplaces.get(workplaceId ?? own?.person.workplaceId ?? '');
    const project = projects.get(projectId ?? '');
    return (
      !(place && isCenter(place.kind)) &&
      project?.status !== 'arsiv' &&
      inScopeOf('5746', place ?? null, project ?? null, workDate) === null
    );
  });
  return length
    ? `${length} süre kaydının işyeri merkez olarak kayıtlı değil; sürenin teşvike girip girmediğini kayıtlar göstermiyor. Projeyi bir kurum destekliyorsa bu çalışmanın ücretini "Kapsanan ücret" alanına yazın.`
    : null;
}

/** Only a workplace in the technopark tells that work was done there. */
function lacksZonePlace({ workplaces }: StaffMonth, own: PersonMonth | undefined): string | null {
  const work = own?.person.pathway === '4691' ? projectWork(own) : [];
  const { length } = work.filter(({ workplaceId }) => {
    const place = workplaces.get(workplaceId ?? own?.person.workplaceId ?? '');
    return !place || place.kind === 'diger';
  });
  return length
    ? `${length} süre kaydının teknokentte geçtiği belli değil, çünkü işyeri yazılmamış ya da türü “${WORKPLACE_KIND_LABELS.diger}”. Projeler ekranında türü “${WORKPLACE_KIND_LABELS.teknokent_subesi}” olan işyerini ekleyip personelin kaydında seçin.`
    : null;
}

/** Why a day's work on a project earns nothing: the project had left its technopark, or nobody supported it any more. */
function endedProject(
  { names, projects, workplaces }: StaffMonth,
  { pathway, workplaceId }: ArgePersonRow,
  { projectId, workDate, ...day }: PersonMonth['records'][number],
): string | null {
  const project = projects.get(projectId ?? '');
  const name = names.projectName(projectId) ?? '';
  if (pathway === '4691') {
    const zone = project?.zoneOn?.(workDate);
    return zone && waivesWageOn(zone, workDate) === false
      ? outsideWageSpan(`“${name}” projesi`, zone, workDate)
      : null;
  }
  const place = workplaces.get(day.workplaceId ?? workplaceId ?? '');
  return place && isCenter(place.kind)
    ? cancelledBefore(name, project, workDate)
    : unsupportedOn(name, project, workDate);
}

/** Work from elsewhere beyond the law's own share, while the year's decision, which may grant more, isn't in the ledger. */
function awaitsRemoteDecision({ period, ratios }: StaffMonth, own: PersonMonth | undefined): string | null {
  if (!own?.time.remoteExcess.gt(0)) return null;
  const { source, ratio } = isInformaticsIn(own.person, period) ? ratios.informatics : ratios.other;
  return source === 'kanuni'
    ? `Uzaktan çalışmanın bir kısmı kapsama girmedi: ${period.slice(0, 4)} için Cumhurbaşkanı Kararı oranı Parametreler defterinde yok, kanundaki ${formatPercent(ratio ?? 0)} uygulandı. Karar daha yüksek oran veriyorsa deftere girip ayı yeniden hesaplayın.`
    : null;
}

/** Why none of the person's project work of the month earns anything. */
function outsideProjects(month: StaffMonth, own: PersonMonth | undefined): string | null {
  const reasons = projectWork(own).map((day) => own && endedProject(month, own.person, day));
  return reasons.includes(null) ? null : (reasons[0] ?? null);
}

/** Premium days are asked for; who joins or leaves within the month has only those of his employment. */
function daysEmployed(person: ArgePersonRow, period: string): number | null {
  const month = monthSpan(period);
  const days = daysHeld(employmentOf(person), month);
  return days && days < daysHeld({}, month) ? days : null;
}

/** Whether the employment lacks working days of the month; none outside it. Who leaves on a Friday has worked to its end. */
function missesWork(person: ArgePersonRow, period: string): boolean | null {
  const range = employedRange(person, period);
  if (!range) return null;
  const last = monthEnd(period);
  for (let day = `${period}-01`; day <= last; day = addDays(day, 1))
    if ((day < range.from || day > range.to) && isWorkingDay(day)) return true;
  return false;
}

/**
 * Who leaves or moves within a month has earned a part of its wage. One like that of the whole month before is no part, nor is
 * one for a whole month's days.
 */
function wholeWageOf(
  db: Db,
  person: ArgePersonRow,
  { companyId, period, grossMinor, days: typed }: IncentiveInput,
  otherIds: readonly string[] = [],
): string | null {
  const days = daysEmployed(person, period);
  if (!days || days >= FULL_MONTH || !missesWork(person, period)) return null;
  if (typed !== null && typed >= FULL_MONTH)
    return `${person.personRef} bu ay yalnız ${days} gün çalışıyor, ama gün sayısı ${typed} yazılmış. Yalnız bu günlerin ücretini ve gün sayısını yazın.`;
  const before = addMonths(period, -1);
  const staff = listArgePersonnel(db, { companyIds: [companyId] });
  const wasThere = new Set(
    staff.flatMap((one) =>
      [person.id, ...otherIds].includes(one.id) && missesWork(one, before) === false ? one.id : [],
    ),
  );
  const isWhole = listCountingArgeRuns(db, companyId).some(
    (run) => run.periodKey === before && run.grossMinor === grossMinor && wasThere.has(run.personnelId),
  );
  return isWhole
    ? `${person.personRef} bu ay yalnız ${days} gün çalışıyor, ama brüt ücreti geçen ayın tamamınınkiyle aynı (${formatMoneyMinor(grossMinor)}). Yalnız bu günlerin ücretini yazın.`
    : null;
}

const OVER_QUOTA =
  'Destek personeli kotası aşılmış; teşvik, bu kişi kotanın içinde kalıyorsa doğar. Kota dışında kalanları kapsam dışı olarak kaydedin.';

type WageIncentive = ReturnType<typeof calculateWageIncentive>;

const doubted = (amount: Figure, why: string): Figure =>
  amount.value?.gt(0) ? asEstimated(amount, why) : amount;

function withDoubtedTax(
  withholding: WageIncentive['withholding'],
  why: string,
): WageIncentive['withholding'] {
  const withholdingIncentive = doubted(withholding.withholdingIncentive, why);
  return { ...withholding, withholdingIncentive, status: withholdingIncentive.status };
}

/** Beyond the quota nobody knows whose incentive is lost, nor what a centre keeps that had too little staff. */
const withDoubt = (why: string | null, { withholding, premium }: WageIncentive): WageIncentive =>
  why
    ? {
        withholding: withDoubtedTax(withholding, why),
        premium: { ...premium, support: doubted(premium.support, why) },
      }
    : { withholding, premium };

/** A month has one rate; a diploma that comes amid it gives the days since another. */
function changedRate(reader: ParameterReader, period: string, own: PersonMonth): string | null {
  const { person, status, segments } = own;
  const rateOf = (part: typeof status) =>
    incentiveRateText(reader, { pathway: person.pathway, period, status: part });
  const rate = rateOf(status);
  const other = segments.find(
    ({ status: part }) => part && part.role !== 'kapsam_disi' && rateOf(part) !== rate,
  );
  return other
    ? `Diploma ay içinde değişti: ${formatDateTR(other.from)} – ${formatDateTR(other.to)} günlerinde terkin oranı ${rateOf(other.status)}, ama bütün ay ${rate} ile hesaplandı. O günlerin ücretindeki farkı kendiniz ekleyin.`
    : null;
}

export function* buildUcretTesvik(
  db: Db,
  set: ParameterSet,
  person: ArgePersonRow,
  input: IncentiveInput,
): Steps<Outcome> {
  const { companyId, period, totalPersonnelCount, manufacturing, generalDiscountApplies } = input;
  const { personRef, pathway } = person;
  const days = input.days ?? daysEmployed(person, period);
  const reader = new ParameterReader(set);
  const month = yield* loadStaffMonth(db, reader, companyId, period);
  const own = month.people.find((other) => other.person.id === person.id);
  const status = own?.status ?? null;
  const shared = sharedExemption(month.people, person.id, period);
  const quota = own && quotaOf(reader, month, own, () => totalPersonnelCount);
  // Days outside the employment leave open which of both is wrong, as does a project that isn't accepted yet; no typed wage
  // settles that.
  const extension = awaitsExtension(month, own);
  const isUnaccepted = awaitsAcceptance(month, own);
  const isDoubtful =
    (!employedRange(person, period) && Boolean(own?.records.length)) || isUnaccepted || extension !== null;
  const lostPlace = isDoubtful ? null : (lostPlaceOf(db, person, month) ?? outsideProjects(month, own));
  const shortage = shortageOf(month, person);
  const wholeWage = wholeWageOf(db, person, input, shared?.otherIds);
  const { withholding: ofOneRate, premium } = withDoubt(
    quota?.excess ? OVER_QUOTA : (shortage ?? wholeWage),
    calculateWageIncentive(set, {
      pathway,
      period,
      gross: fromMinor(input.grossMinor),
      overtime: minorToLira(input.overtimeMinor),
      coveredWage: isDoubtful ? null : minorToLira(input.coveredWageMinor),
      cumulativeBase: minorToLira(input.cumulativeBaseMinor),
      carriedExtras: minorToLira(input.carriedExtrasMinor),
      disabilityDegree: input.disabilityDegree,
      applyMinimumWageExemption: input.applyMinimumWageExemption,
      sgdp: input.sgdp,
      days,
      manufacturing,
      generalDiscountApplies,
      noPremiumDebt: input.noPremiumDebt,
      documentOnTime: input.documentOnTime,
      premiumPaid: input.premiumPaid,
      actuallyWorking: input.actuallyWorking,
      status,
      lostPlace,
      sharedExemption: shared,
      coverage: own
        ? wageCoverageOf(own, {
            paidDays: days,
            employedDays: daysHeld(employmentOf(person), monthSpan(period)),
          })
        : null,
      otherPremiumIncentive: otherPremiumIncentive(db, person, period),
    }),
  );
  const otherRate = own ? changedRate(reader, period, own) : null;
  const withholding = otherRate ? withDoubtedTax(ofOneRate, otherRate) : ofOneRate;
  const ofOther = otherLawText(person, own?.records ?? [], month.projects);
  const asked =
    extension || input.coveredWageMinor !== null
      ? null
      : (asksForWage(month, own) ?? lacksZonePlace(month, own));
  const remote = input.coveredWageMinor === null ? awaitsRemoteDecision(month, own) : null;
  if (isUnaccepted || input.coveredWageMinor === null)
    withholding.warnings.push(...openZoneTexts(person, own?.records ?? [], month));
  withholding.warnings.push(
    ...[extension, ofOther, asked, remote, otherRate, shortage, wholeWage].filter((text) => text !== null),
  );
  if (days !== input.days)
    withholding.steps.push(`Gün sayısı işe giriş ve çıkış tarihlerinden ${days} olarak alındı.`);
  return {
    result: {
      ...figuresToDto({ withholding, premium }),
      personRef,
      status: propagate([withholding.withholdingIncentive, premium.support], true).status,
      quotaNotes: quota ? quota.notes : [],
      grant: hibeKontrol(db, companyId, personRef, `${period}-01`, monthEnd(period)),
    },
    amounts: {
      coveredWageMinor: minorOf(withholding.coveredWage),
      cappedWageMinor: minorOf(withholding.cappedWage),
      taxBasisMinor: minorOf(withholding.taxBasis),
      withholdingMinor: minorOf(withholding.withholdingIncentive),
      sgkSupportMinor: minorOf(premium.support),
    },
    // What the user has typed stays his. A month that was recorded in part is no worse for another part.
    basis: Object.fromEntries(
      Object.entries(recordedBasis(db, reader, month, person, () => totalPersonnelCount)).filter(
        ([name, value]) =>
          name === EMPLOYED
            ? input.days === null
            : (name !== COVERED && name !== DAYS) ||
              (input.coveredWageMinor === null && (name === COVERED || value === ALL_DAYS)),
      ),
    ),
  };
}

export function saveRun(
  { reason, ...input }: InputOf<typeof argeBordroHesapKaydet>,
  ctx: HandlerContext,
  { result, amounts, basis }: Outcome,
) {
  const { companyId, personnelId, period, grossMinor } = input;
  const { pathway } = requirePerson(ctx, companyId, personnelId);
  const { id, version } = saveWithHistory(
    argeIncentiveRuns,
    {
      companyId,
      personnelId,
      periodKey: period,
      pathway,
      grossMinor,
      ...amounts,
      resultStatus: result.status,
      snapshotJson: JSON.stringify({ ...result, girdi: input }),
      basisJson: basisJson(basis),
    },
    ctx.repo,
    reason ?? 'Ücret teşviki hesabı kaydedildi',
  );
  auditRecord(ctx, {
    table: getTableName(argeIncentiveRuns),
    id,
    companyId,
    after: { personnelId, period, status: result.status },
  });
  return { id, version };
}

/** What was asked, from which the same month is worked out anew; an earlier build didn't keep it. */
const askedSchema = z.object({ girdi: argeBordroUcretTesvik.input });
const askedOf = (run: Pick<ArgeRunRow, 'snapshotJson'> | undefined) =>
  askedSchema.safeParse(run && parseJson(run.snapshotJson)).data?.girdi;

/** The company's whole staff, as the newest of a month's results was told it. */
export const headcountOf = (runs: readonly ArgeRunRow[]): number | null =>
  runs.map((run) => askedOf(run)?.totalPersonnelCount ?? null).find((count) => count !== null) ?? null;

const AMOUNTS = { withholdingMinor: 'terkin edilecek vergi', sgkSupportMinor: 'prim desteği' } as const;

const basisOfAmounts = ({ withholdingMinor, sgkSupportMinor }: Pick<ArgeRunRow, keyof typeof AMOUNTS>) => ({
  [AMOUNTS.withholdingMinor]: formatMoneyMinor(withholdingMinor),
  [AMOUNTS.sgkSupportMinor]: formatMoneyMinor(sgkSupportMinor),
});

type SavedRun = Pick<
  ArgeRunRow,
  | 'id'
  | 'createdAt'
  | 'personnelId'
  | 'periodKey'
  | 'grossMinor'
  | 'coveredWageMinor'
  | 'withholdingMinor'
  | 'sgkSupportMinor'
  | 'basisJson'
>;

interface OutdatedRun<Run> {
  run: Run;
  personRef: string;
  reason: string;
  /** When the result is right all the same. */
  unless: string;
}

/** A person's record knows one workplace; whoever has moved out of research since takes his earlier months along. */
function unlessMoved({ pathway, workplaceId }: ArgePersonRow, workplaces: StaffMonth['workplaces']): string {
  const place = workplaceId && workplaces.get(workplaceId);
  const anyDay = { validFrom: null, validTo: null };
  if (!place || inScopeOf(pathway, { kind: place.kind, ...anyDay }, null, '')) return '';
  return ` Personel “${place.name}” işyerine bu aydan sonra geçtiyse beyan doğrudur: kaydına önceki işyerini yazın ve geçtiği günden itibaren kapsam dışı statüsü ekleyin.`;
}

const UNLESS_SHORTER =
  ' Personelin günlük çalışma süresi bu aydan sonra uzadıysa beyan doğrudur: önceki süreyi o günlerin statü kaydına yazın.';

/** An archived project takes the time that was worked on it along. */
function unlessPutAway({ projects, names }: StaffMonth, own: PersonMonth | undefined): string {
  const away = projectWork(own).find(({ projectId }) => projects.get(projectId ?? '')?.status === 'arsiv');
  return away
    ? ` “${names.projectName(away.projectId)}” projesi arşivde. ${IF_FINISHED} O zaman beyan doğrudur.`
    : '';
}

/** Of the results that count, those whose person, time, centre, branch or employment says something else by now. */
function* outdatedOf<Run extends SavedRun>(
  db: Db,
  companyId: string,
  counting: readonly Run[],
): Steps<OutdatedRun<Run>[]> {
  if (!counting.length) return [];
  const workplaces = certifiedWorkplaces(db, companyId, namesOf(db, companyId).workplaces);
  const people = new Map(listArgePersonnel(db, { companyIds: [companyId] }).map((row) => [row.id, row]));
  const months = new Map<string, StaffMonth>();

  const current = listTgbRegistrations(db, { companyIds: [companyId], statuses: ['aktif'] });
  const strayMonths = staffMonthsOutside(
    db,
    companyId,
    new Map(current.map((row) => [row.projectId, wageSpan(row)])),
  );
  const endedMonths = staffMonthsOutside(
    db,
    companyId,
    new Map(
      listResearchProjects(db, companyId).flatMap((link) => {
        const { to } = wasNeverSupported(link) ? NEVER : supportSpan(link);
        const isOver = !isOfCenter(link) || link.phase === 'iptal_edildi';
        return to && isOver ? [[link.projectId, { from: null, to }] as const] : [];
      }),
    ),
  );
  const daysAfter = (id: string, day: string, to: string) =>
    listArgeDayRecords(db, { personnelIds: [id], statuses: ['aktif'], from: addDays(day, 1), to }).length > 0;

  const reader = new ParameterReader(legalParameterSet(db).set);
  function* monthOf(period: string): Steps<StaffMonth> {
    const month = months.get(period) ?? (yield* loadStaffMonth(db, reader, companyId, period));
    months.set(period, month);
    return month;
  }

  const askedFor = ({ id }: Run) => askedOf(findById({ db }, argeIncentiveRuns, id));

  function* amountsToday(person: ArgePersonRow, run: Run): Steps<Outcome['amounts'] | null> {
    const asked = askedFor(run);
    return asked ? (yield* buildUcretTesvik(db, legalParameterSet(db).set, person, asked)).amounts : null;
  }

  /** Why the person's records of the month give another incentive than the one that was saved. */
  function* correctedBecause(person: ArgePersonRow, run: Run): Steps<string | null> {
    const saved = storedBasis(run);
    if (!saved) return null;
    const headcount = () => askedFor(run)?.totalPersonnelCount ?? null;
    const today = recordedBasis(db, reader, yield* monthOf(run.periodKey), person, headcount);
    return outdatedBy('Kayıtlı sonuç', saved, today, '')?.trim() ?? null;
  }

  const legalValues = listLegalParameterVersions(db, { codes: [...ARGE_STAFF_CODES, ...PAYROLL_VALUES] });

  /** Why the month gives another incentive by the legal values of today. */
  function* otherwiseByLaw(person: ArgePersonRow, run: Run): Steps<string | null> {
    const isTouched = legalValues.some(
      ({ updatedAt, validFrom }) => updatedAt > run.createdAt && validFrom <= monthEnd(run.periodKey),
    );
    const amounts = isTouched ? yield* amountsToday(person, run) : null;
    if (!amounts) return null;
    return outdatedBy('Kayıtlı sonuç', basisOfAmounts(run), basisOfAmounts(amounts), '')?.trim() ?? null;
  }

  /** Why a month that gave nothing gives something by now: its project was extended, or the person's role corrected. */
  function* regainedBecause(person: ArgePersonRow, run: Run): Steps<string | null> {
    const corrected = yield* correctedBecause(person, run);
    const amounts = corrected ? yield* amountsToday(person, run) : null;
    return amounts && isPaidRun(amounts) ? corrected : null;
  }

  /** Why a result covers more of its month than it may, when something ended within the month. */
  function* overcoveredBecause(person: ArgePersonRow, run: Run): Steps<string | null> {
    const { periodKey: period, grossMinor, coveredWageMinor } = run;
    const { id, pathway, exitDate } = person;
    const to = monthEnd(period);
    const end = endBefore(person, workplaces, to);
    const mayHold = end
      ? !exitDate || exitDate >= to || daysAfter(id, exitDate, to)
      : (pathway === '4691' ? strayMonths : endedMonths).has(`${id} ${period}`);
    // A whole month is read only for who has days behind the end.
    if (!mayHold) return null;
    const month = yield* monthOf(period);
    const own = month.people.find((other) => other.person.id === person.id);
    // Whoever has typed the covered wage has decided about time that the records leave open.
    const share = own && wageCoverageOf(own).upper;
    if (!share || (coveredWageMinor ?? 0) <= decimalToMinor(fromMinor(grossMinor).times(share))) return null;
    if (end) return end;
    return projectWork(own).reduce<string | null>(
      (found, day) => found ?? endedProject(month, person, day),
      null,
    );
  }

  const outdated: OutdatedRun<Run>[] = [];
  for (const run of counting) {
    const person = people.get(run.personnelId);
    const reason =
      person &&
      (isPaidRun(run)
        ? (lostPlaceOf(db, person, { workplaces, period: run.periodKey }) ??
          (yield* overcoveredBecause(person, run)) ??
          (yield* correctedBecause(person, run)) ??
          (yield* otherwiseByLaw(person, run)))
        : ((yield* regainedBecause(person, run)) ?? (yield* otherwiseByLaw(person, run))));
    if (reason) {
      const month = yield* monthOf(run.periodKey);
      const own = month.people.find((other) => other.person.id === person.id);
      outdated.push({
        run,
        personRef: person.personRef,
        reason,
        unless:
          unlessMoved(person, workplaces) ||
          unlessPutAway(month, own) ||
          (reason.includes(`${DAYS} ${ALL_DAYS}`) ? UNLESS_SHORTER : ''),
      });
    }
    yield;
  }
  return outdated;
}

/** Tells of saved results, the newest first, that count days behind the end of the centre, the branch or the employment. */
export function outdatedRuns(db: Db, companyId: string, runs: readonly SavedRun[]): string[] {
  // Of a person's results for a month the latest counts.
  const latest = Map.groupBy(runs, ({ personnelId, periodKey }) => `${personnelId} ${periodKey}`);
  const counting = [...latest.values()].flatMap(([run]) => run ?? []);
  return atOnce(outdatedOf(db, companyId, counting)).map(
    ({ run, personRef, reason, unless }) =>
      `${personRef}, ${formatMonth(run.periodKey)}: kayıtlı teşvik artık doğru değil. ${reason} Beyanı düzeltip ayı yeniden hesaplayın.${unless}`,
  );
}

/** The same for all months of a company. */
export const outdatedRunsOfAllMonths = (db: Db, companyId: string): Steps<OutdatedRun<CountingArgeRun>[]> =>
  outdatedOf(db, companyId, listCountingArgeRuns(db, companyId));

export function listRuns(
  { companyId, period: periodKey, includeArchived, offset }: InputOf<typeof argeBordroHesaplar>,
  { db }: HandlerContext,
): ResultOf<typeof argeBordroHesaplar> {
  const codes = new Map(
    listArgePersonnel(db, { companyIds: [companyId] }).map(({ id, personRef }) => [id, personRef]),
  );
  const filter = {
    companyIds: [companyId],
    statuses: shownStatuses(includeArchived),
    ...(periodKey && { periodKey }),
  };
  const runs = listArgeIncentiveRuns(db, { ...filter, limit: MOST_RUNS, offset });
  const counting = new Set(listCountingArgeRuns(db, companyId).map(({ id }) => id));
  return {
    runs: runs.map((run) => ({
      ...run,
      personRef: codes.get(run.personnelId) ?? '—',
      isReplaced: run.status === 'aktif' && !counting.has(run.id),
    })),
    attention: outdatedRuns(
      db,
      companyId,
      runs.filter(({ id }) => counting.has(id)),
    ),
    total: countArgeIncentiveRuns(db, filter),
    offset,
  };
}
