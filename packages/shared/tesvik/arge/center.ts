/*
 * Turns the record of one R&D or design centre into a list of issues plus a verdict on its
 * certificate and its staff. `assessCenter` runs the checks one after another on the same record
 * and day, and they report through one shared `add` callback, so the call order is the order of
 * the issues. Staff rows are grouped by person, capped and summed in `staffSum`, then compared
 * with a minimum read from the parameter set. `staffShortage` asks the same question of a whole
 * quarter, by averaging over its working days. `countedElsewhere` words the sentences that fit the
 * `elsewhere` field, which the staff checks read.
 */
import { copyAmong } from '../../data/repeated.ts';
import { addMonthsIso } from '../../dates/add-months.ts';
import { isWorkingDay } from '../../dates/due-day.ts';
import { addDays, daysBetween } from '../../dates/iso-date.ts';
import { meets, type Span, validOn } from '../../dates/span.ts';
import { combineSum } from '../../money/combine.ts';
import { D, Decimal, ONE } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { src } from '../../money/source-ref.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatNumber } from '../../text/display.ts';
import { identityKey } from '../../text/folding.ts';
import { type CertificateFile, cancellationDay, certificateOn, lastStep } from './certificate.ts';
import { type ARGE_IND_STAFF_PARAMETERS, missingParameterNote, readArgeIndParam } from './parameters.ts';
import {
  ARGE_IND_CENTER_KIND_LABELS,
  ARGE_IND_CERTIFIED_PHASES,
  ARGE_IND_FILE_PHASE_LABELS,
  ARGE_IND_STAFF_ROLES,
  type ArgeCenterKind,
  type ArgeIssue,
  type ArgeSeparation,
  type ArgeStaffRole,
} from './records.ts';

/** So many days ahead a date of the centre's file counts as near. */
export const ARGE_IND_YAKLASAN_GUN = 30;

/**
 * One assignment of a person to a centre. Several rows may carry the same `personRef`, which is
 * why the totals group rows by person before they cap and add.
 */
export interface CenterStaff {
  personRef: string;
  staffRole: ArgeStaffRole;
  /** Full-time equivalent as decimal text; none is not zero. */
  fte: string | null;
  /**
   * Null means that nobody wrote the first day; `staffShortage` then refuses to judge the quarter.
   */
  validFrom: string | null;
  validTo: string | null;
  /** Where else the same hours of the person may count, and what tells them apart: a sentence for the user. */
  elsewhere?: string | null;
}

interface PlacedStaff extends CenterStaff {
  companyId: string;
  centerId: string;
}

const centerText = (personRef: string, center: string) =>
  `${personRef} kodlu personel aynı günlerde “${center}” merkezinde de sayılıyor. Oradan ayrıldıysa görevine bitiş tarihi, iki merkezde çalışıyorsa ikisine de kendi payını yazın.`;

/** Tells where else somebody's hours of some days count. Whoever moves is often left in the centre from which he came. */
export function countedElsewhere(
  staff: readonly PlacedStaff[],
  days: Span,
  nameOf: (centerId: string) => string | undefined,
): (row: PlacedStaff) => string | null {
  const spanOf = ({ validFrom: from, validTo: to }: PlacedStaff): Span => ({ from, to });
  // The company is part of the key, so equal codes in two companies stay two people.
  const keyOf = ({ companyId, personRef }: PlacedStaff) => `${companyId} ${identityKey(personRef)}`;
  // Grouped once, so that a later lookup scans one person's rows. Rows whose span misses `days`
  // drop out here and can't be named as the other place.
  const people = Map.groupBy(
    staff.filter((row) => meets(spanOf(row), days)),
    keyOf,
  );
  return (row) => {
    // Another centre is named where four things hold: it differs from the row's own, its name is
    // known, the two spans overlap, and the two shares together exceed one full person. Shares of
    // 0.5 and 0.5 make exactly 1 and pass unmentioned; 0.6 and 0.5 make 1.1 and are reported. A
    // null share adds 0 here.
    const other = people
      .get(keyOf(row))
      ?.find(
        (one) =>
          one.centerId !== row.centerId &&
          nameOf(one.centerId) !== undefined &&
          meets(spanOf(one), spanOf(row)) &&
          fullTimeOf([one, row]).greaterThan(ONE),
      );
    const center = other && nameOf(other.centerId);
    // Without a clash found here, a sentence that the row already carried is kept.
    return center ? centerText(row.personRef, center) : (row.elsewhere ?? null);
  };
}

export interface CenterFile extends CertificateFile {
  centerKind: ArgeCenterKind;
  physicalSeparation: ArgeSeparation;
  functionalSeparation: ArgeSeparation;
  staffParamCode: string | null;
  regulationDate: string | null;
  /**
   * Empty means that no choice was made: the totals then take in everybody, but `checkStaff` gives
   * no verdict against the minimum.
   */
  minimumRoles: readonly ArgeStaffRole[];
  staff: readonly CenterStaff[];
  activityReportDueOn: string | null;
  lastActivityReportOn: string | null;
  lastAuditOn: string | null;
  renewalDueOn: string | null;
}

/**
 * The third value says that no comparison could be made, so it must not be read as a shortage.
 */
export const STAFF_CHECKS = ['yeterli', 'yetersiz', 'degerlendirilemedi'] as const;
type StaffCheck = (typeof STAFF_CHECKS)[number];

export interface CenterAssessment {
  /** The centre's certificate can be relied on today. */
  usable: boolean;
  /**
   * Counts the roles in `minimumRoles`, or everybody if none are chosen. The cap of one works
   * within a single sum, so a person with 0.7 in one role and 0.6 in another shows both shares in
   * `fteByRole` but adds 1 here if both roles count.
   */
  fteTotal: Figure;
  fteByRole: { role: ArgeStaffRole; fte: Figure }[];
  requiredStaff: Figure;
  staffCheck: StaffCheck;
  issues: ArgeIssue[];
}

type AddIssue = (code: string, severity: ArgeIssue['severity'], text: string) => void;

/**
 * `today` is an ISO date text. The checks compare days with plain `<` and `>=`, which works
 * because such text sorts in the order of the days.
 */
export function assessCenter(center: CenterFile, set: ParameterSet, today: string): CenterAssessment {
  const issues: ArgeIssue[] = [];
  const label = `${center.name} (${ARGE_IND_CENTER_KIND_LABELS[center.centerKind]})`;
  const add: AddIssue = (code, severity, text) =>
    issues.push({ code, severity, message: `${label}: ${text}` });
  const usable = checkCertificate(center, today, add);
  checkSeparation(center, add);
  const staff = checkStaff(center, set, today, add);
  checkPastStaff(center, set, today, add);
  checkDates(center, today, add);
  // `staff` is spread into the result, so the keys that `checkStaff` returns have to match the
  // fields of `CenterAssessment`.
  return { usable, ...staff, issues };
}

/**
 * Returns whether the certificate carries today, and adds at most one issue. The later branches
 * rely on the earlier ones having returned, so their order can't be changed freely.
 */
function checkCertificate(center: CenterFile, today: string, add: AddIssue): boolean {
  const { filePhase, suspendedOn, certificateDate } = center;
  const { state } = certificateOn(center, today);
  if (state === 'gecerli') {
    // A suspension found in the history earns a warning, not a refusal, because `certificateOn`
    // looks for suspensions in the `suspendedOn` field alone.
    const suspended = forgottenSuspension(center, today);
    if (suspended)
      add(
        'aski_yazilmamis',
        'uyari',
        `dosya geçmişinde ${formatDateTR(suspended)} tarihli askı var, merkez kaydında yok; teşvikler o günden sonrasını da sayıyor. Askı sürüyorsa aşamayı ve askıya alma tarihini, kalktıysa eksiklik giderme ya da yenileme işlemini yazın.`,
      );
    return true;
  }
  // The phase alone is enough, as a file may say `iptal` without a day; `since` then adds nothing
  // to the sentence.
  if (state === 'iptal' || filePhase === 'iptal') {
    const day = since(cancellationDay(center));
    add('belge_iptal', 'kritik', `merkez belgesi iptal edilmiş${day}; belgeye dayanılamaz.`);
    return false;
  }
  if (filePhase === 'askida' || (suspendedOn && suspendedOn <= today)) {
    add(
      'belge_askida',
      'kritik',
      `merkez belgesi askıda${since(suspendedOn)}. Askı kalktıysa aşamayı ve askıya alma tarihini güncelleyin.`,
    );
    return false;
  }
  // Cancellation and suspension are ruled out by now, so a certified phase with a date can fail
  // just because that date lies after today.
  if (certificateDate && ARGE_IND_CERTIFIED_PHASES.includes(filePhase)) {
    const day = formatDateTR(certificateDate);
    add('belge_baslamadi', 'uyari', `merkez belgesi ${day} tarihli; o güne kadar belgeye dayanılamaz.`);
    return false;
  }
  const phase = ARGE_IND_FILE_PHASE_LABELS[filePhase].toLocaleLowerCase('tr');
  add('belge_yok', 'uyari', `merkez belgesi henüz yok (dosya aşaması: ${phase}).`);
  return false;
}

/** A suspension that only the file's history knows, and that no later step there has ended. */
function forgottenSuspension(center: CenterFile, today: string): string | null {
  const suspended = lastStep(center, 'aski');
  if (!suspended || suspended > today || center.suspendedOn) return null;
  // For a suspension of 10 March, a certificate date or a completed `eksiklik_giderme` or
  // `yenileme` step of 10 March or later closes the matter. One of 9 March doesn't, and the
  // suspension is returned.
  const ends = [center.certificateDate, lastStep(center, 'eksiklik_giderme'), lastStep(center, 'yenileme')];
  return ends.some((end) => end !== null && end >= suspended) ? null : suspended;
}

const since = (date: string | null) => (date ? ` (${formatDateTR(date)})` : '');

function checkSeparation({ physicalSeparation, functionalSeparation }: CenterFile, add: AddIssue): void {
  const parts = [
    ['fiziki', 'mekânı', physicalSeparation],
    ['islevsel', 'işlevleri', functionalSeparation],
  ] as const;
  // The first item becomes the prefix of the issue code, as in `fiziki_ayrim_yok`. States other
  // than `yok` and `belirsiz` add nothing.
  for (const [code, what, state] of parts) {
    if (state === 'yok')
      add(`${code}_ayrim_yok`, 'kritik', `merkezin ${what} işletmenin diğer birimlerinden ayrı değil.`);
    if (state === 'belirsiz')
      add(`${code}_ayrim_belirsiz`, 'uyari', `merkezin ${what} için ayrım durumu yazılmamış.`);
  }
}

/** Each person's records, whatever the case of his code. */
const byPerson = (staff: readonly CenterStaff[]) => [
  ...Map.groupBy(staff, ({ personRef }) => identityKey(personRef)).values(),
];

/**
 * A null share adds 0, so whoever needs to tell unknown from zero has to test for null first, as
 * `staffSum` and `staffShortage` do.
 */
const fullTimeOf = (rows: readonly CenterStaff[]): Decimal =>
  rows.reduce((sum, { fte }) => sum.plus(fte ?? 0), D(0));

/** Nobody counts as more than one, however often he was entered. */
const staffSum = (staff: readonly CenterStaff[]): Figure =>
  staff.length
    ? combineSum(
        byPerson(staff).map((rows) => {
          const personRef = rows[0]?.personRef ?? '';
          // The same role and share entered twice matters for shares under one: two copies of 0.5
          // would count as 1, while two copies of 1 are capped to 1 anyway.
          const copy = copyAmong(rows, ({ staffRole, fte }) => [staffRole, fte]);
          const moved = rows.find(({ elsewhere }) => elsewhere);
          const source = src('kayit', personRef, personRef, {
            table: 'arge_ind_center_staff',
            doubt:
              moved?.elsewhere ??
              (copy && D(copy.fte ?? 0).lessThan(ONE)
                ? `${personRef} kodlu personel aynı rol ve payla iki kez girilmiş görünüyor. Öyleyse birini arşive alın.`
                : undefined),
          });
          // One unknown share makes the person's figure missing, instead of passing off the known
          // part as the whole. Otherwise the shares are added and capped: 0.7 and 0.6 make 1.3 and
          // count as 1.
          return rows.some(({ fte }) => fte === null)
            ? missing(`${personRef}: tam zaman eşdeğeri yazılmamış.`, [source], [personRef])
            : figure(Decimal.min(ONE, fullTimeOf(rows)), [source]);
        }),
        'puan',
        'Tam zaman eşdeğeri',
      )
    : missing('Merkezde bugün görevli personel girilmemiş.', [], ['merkez personeli'], 'puan');

/**
 * Keeps as many decimals as the number has, so 14.75 isn't shown as 15.
 */
const numberText = (number: Decimal): string => formatNumber(number, number.decimalPlaces());

/** By which a centre is measured until its own minimum is chosen; some vehicle makers need more. */
const LEAST_STAFF = {
  arge_merkezi: 'ARGE_MERKEZI_ASGARI_PERSONEL',
  tasarim_merkezi: 'TASARIM_MERKEZI_ASGARI_PERSONEL',
} as const satisfies Record<CenterFile['centerKind'], keyof typeof ARGE_IND_STAFF_PARAMETERS>;

/**
 * Measures who is there today against the centre's minimum. The warnings about single persons
 * concern everybody present, whatever the role; the verdict looks at the counted roles.
 */
function checkStaff(center: CenterFile, set: ParameterSet, today: string, add: AddIssue) {
  const { minimumRoles, staffParamCode, regulationDate } = center;
  const present = center.staff.filter((staff) => validOn(staff, today));
  for (const rows of byPerson(present))
    if (fullTimeOf(rows).greaterThan(ONE))
      add(
        'personel_asimi',
        'uyari',
        `${rows[0]?.personRef} kodlu personelin tam zaman eşdeğeri toplamı 1'i aşıyor; 1 sayıldı.`,
      );

  for (const rows of byPerson(present)) {
    const moved = rows.find(({ elsewhere }) => elsewhere);
    if (moved?.elsewhere) add('baska_merkezde', 'uyari', moved.elsewhere);
  }
  const counted = minimumRoles.length
    ? present.filter(({ staffRole }) => minimumRoles.includes(staffRole))
    : present;
  const fteTotal = staffSum(counted);
  const requiredStaff = requiredOf(center, set, today);
  // Roles that nobody holds today are left out, since `staffSum` would give a missing figure for
  // an empty list.
  const fteByRole = ARGE_IND_STAFF_ROLES.flatMap((role) => {
    const ofRole = present.filter(({ staffRole }) => staffRole === role);
    return ofRole.length ? [{ role, fte: staffSum(ofRole) }] : [];
  });
  const result = (staffCheck: StaffCheck) => ({ fteTotal, fteByRole, requiredStaff, staffCheck });

  // Nothing was chosen, so there is no verdict. The centre is still compared with the least for
  // its kind and warned if everybody present falls short of it. That warning needs a valid
  // certificate and a `kesin` total, as a total with gaps could look short merely because of them.
  if (!staffParamCode && !regulationDate) {
    const isCertified = certificateOn(center, today).state === 'gecerli';
    const least = requiredOf({ ...center, staffParamCode: LEAST_STAFF[center.centerKind] }, set, today);
    const everybody = staffSum(present);
    if (isCertified && least.value && everybody.status === 'kesin' && everybody.value?.lessThan(least.value))
      add(
        'personel_az',
        'uyari',
        `görevli personel destek personeliyle birlikte ${numberText(everybody.value)}, aranan en az sayı ${numberText(least.value)}. Eksik olanları girin; herkes girildiyse merkez kaydında asgari personel parametresini ve sayılan rolleri seçin.`,
      );
    return result('degerlendirilemedi');
  }
  // Reached too when there is a `regulationDate` but no parameter code.
  if (!requiredStaff.value) {
    add('personel_parametresi', 'uyari', `asgari personel sayısı okunamadı. ${requiredStaff.note}`);
    return result('degerlendirilemedi');
  }
  // With no roles chosen `counted` holds everybody, and that sum could pass a centre on people
  // whom the minimum doesn't count.
  if (!minimumRoles.length) {
    add('sayilan_rol_yok', 'uyari', 'asgari personele sayılan roller seçilmemiş; karşılaştırma yapılmadı.');
    return result('degerlendirilemedi');
  }
  // People not counted elsewhere may reach the minimum by themselves. With 10 required and 11 of
  // them, doubts about the rest can't change the answer, so this comes before the test for
  // incomplete data.
  const ofThisAlone = staffSum(counted.filter(({ elsewhere }) => !elsewhere)).value;
  if (ofThisAlone?.greaterThanOrEqualTo(requiredStaff.value)) return result('yeterli');
  if (!fteTotal.value || fteTotal.status !== 'kesin') {
    add('personel_eksik_veri', 'uyari', `asgari personel değerlendirilemedi. ${fteTotal.note}`);
    return result('degerlendirilemedi');
  }
  const [has, needs] = [fteTotal.value, requiredStaff.value].map(numberText);
  add('personel_yetersiz', 'kritik', `tam zaman eşdeğer personel ${has}; aranan en az sayı ${needs}.`);
  return result('yetersiz');
}

const QUARTER_MONTHS = 3;
/** So many quarters back a shortage may still lie in a return that can be corrected without much ado. */
const PAST_QUARTERS = 4;

/**
 * For 2024-05-17 `month` is 4 and 4 % 3 is 1, so the quarter starts one month back on 2024-04-01.
 * It ends on the day before 2024-07-01, which is 2024-06-30.
 */
export function quarterOf(day: string): { from: string; to: string } {
  const month = Number(day.slice(5, 7)) - 1;
  const from = addMonthsIso(`${day.slice(0, 7)}-01`, -(month % QUARTER_MONTHS));
  return { from, to: addDays(addMonthsIso(from, QUARTER_MONTHS), -1) };
}

/**
 * Oldest first and without the running quarter: on 2024-05-17 the offsets of −12, −9, −6 and −3
 * months from 2024-04-01 give the quarters from 2023-04-01 to 2024-03-31.
 */
const pastQuarters = (today: string) =>
  Array.from({ length: PAST_QUARTERS }, (_, index) =>
    quarterOf(addMonthsIso(quarterOf(today).from, (index - PAST_QUARTERS) * QUARTER_MONTHS)),
  );

/** Whoever leaves on a Friday and is replaced on Monday leaves no gap. */
function workingDays({ from, to }: { from: string; to: string }): string[] {
  const days: string[] = [];
  // Both ends are included, and a `from` after `to` gives an empty list.
  for (let day = from; day <= to; day = addDays(day, 1)) if (isWorkingDay(day)) days.push(day);
  return days;
}

type StaffedCenter = CertificateFile &
  Pick<CenterFile, 'centerKind' | 'minimumRoles' | 'staffParamCode' | 'regulationDate' | 'staff'>;

/**
 * Why three months leave the centre's incentives in doubt. The law looks at their average (art. 4/3), which whoever is there
 * today doesn't tell.
 */
export function staffShortage(
  center: StaffedCenter,
  set: ParameterSet,
  quarter: { from: string; to: string },
): string | null {
  // A null result stands for no shortage and also for a quarter that can't be judged, so it is no
  // proof of enough staff.
  const { centerKind, minimumRoles, regulationDate } = center;
  const { from, to } = quarter;
  // Whoever has chosen neither the number nor the roles may still be short of everybody's least.
  const staffParamCode = center.staffParamCode ?? LEAST_STAFF[centerKind];
  // The chosen roles apply together with the chosen parameter. If either is lacking, everybody
  // counts, which leans towards finding no shortage.
  const counted =
    center.staffParamCode && minimumRoles.length
      ? center.staff.filter(({ staffRole }) => minimumRoles.includes(staffRole))
      : center.staff;
  // Of somebody without a first day nobody knows whether he was there.
  if (counted.some(({ fte, validFrom }) => fte === null || !validFrom)) return null;
  const isCertifiedOn = (day: string) => certificateOn(center, day).state === 'gecerli';
  // A quarter that begins before the certificate holds, or without a counted person on its first
  // day, isn't measured: its empty days would drag down the average of a centre that has just
  // opened.
  const isComparable = isCertifiedOn(from) && counted.some((staff) => validOn(staff, from));
  // What a cancelled centre has claimed before goes by its own days.
  const days = isComparable ? workingDays(quarter).filter(isCertifiedOn) : [];
  // The quarter's last day is the reading day if there is no `regulationDate`. Without days
  // nothing is required, which also keeps `averageOf` from dividing by zero.
  const required = days.length ? requiredOf({ staffParamCode, regulationDate }, set, to).value : null;
  if (!required) return null;
  // Adds each person's share times the working days he was there, capped at the number of days,
  // and divides the sum by that number. Over 60 days, a full share for 60, a half share for 60 and
  // a full share for 30 give 60 + 30 + 30 = 120, so 2 on average.
  const averageOf = (staff: readonly CenterStaff[]) =>
    byPerson(staff)
      .map((rows) =>
        rows.reduce(
          (sum, row) => sum.plus(D(row.fte ?? 0).times(days.filter((day) => validOn(row, day)).length)),
          D(0),
        ),
      )
      .reduce((sum, personDays) => sum.plus(Decimal.min(days.length, personDays)), D(0))
      .div(days.length);
  const average = averageOf(counted);
  const moved = counted.find(({ elsewhere }) => elsewhere);
  // Enough, but with the help of people who count elsewhere too: with 10 required, an average of
  // 10.5 that falls to 9.5 without them ends here.
  if (
    moved &&
    average.greaterThanOrEqualTo(required) &&
    averageOf(counted.filter(({ elsewhere }) => !elsewhere)).lessThan(required)
  )
    return `${formatDateTR(from)} – ${formatDateTR(to)} arasında aranan en az personel (${formatNumber(required, 0)}) başka yerde de sayılanlarla tamamlanıyor. ${moved.elsewhere}`;
  // An average equal to the requirement is enough. If the certificate no longer held at the
  // quarter's end, the period named ends with the last certified working day.
  return average.lessThan(required)
    ? `${formatDateTR(from)} – ${formatDateTR(isCertifiedOn(to) ? to : (days.at(-1) ?? to))} arasında görevli personelin ortalaması ${formatNumber(average, 2)}; aranan en az sayı ${formatNumber(required, 0)} (5746 sayılı Kanun md. 4/3). Eksik olanları girin, ayrılanların görevi arşivdeyse geri alıp bitiş tarihi yazın; ortalama gerçekten düşükse o üç ayda yararlanılan teşvikleri kontrol edin.`
    : null;
}

function checkPastStaff(center: CenterFile, set: ParameterSet, today: string, add: AddIssue): void {
  // Centres without a parameter of their own aren't checked here, although `staffShortage` itself
  // would fall back on the least for their kind.
  if (!center.staffParamCode) return;
  for (const quarter of pastQuarters(today)) {
    const shortage = staffShortage(center, set, quarter);
    if (shortage) add('personel_ortalamasi_yetersiz', 'uyari', shortage);
  }
}

function requiredOf(
  { staffParamCode, regulationDate }: Pick<CenterFile, 'staffParamCode' | 'regulationDate'>,
  set: ParameterSet,
  today: string,
): Figure {
  if (!staffParamCode)
    return missing('Asgari personel parametresi seçilmemiş.', [], ['asgari personel parametresi'], 'adet');
  // `today` is whichever day the caller examines, such as the end of a past quarter. A
  // `regulationDate` wins over it, so the day of the check then has no influence on the number.
  const date = regulationDate ?? today;
  const reading = readArgeIndParam(set, staffParamCode, date);
  return reading.value
    ? figure(reading.value, [reading.source], { unit: 'adet' })
    : missing(missingParameterNote(reading, date), [reading.source], [staffParamCode], 'adet');
}

/** What was done before its last day may be that of the year before: only who did it knows, and how to end the reminder. */
const mayBeDone = (step: string, done: string | null): string =>
  done
    ? ` Son ${step} ${formatDateTR(done)} tarihli; aranan buysa merkez kaydına bir sonrakinin son gününü yazın.`
    : '';

function checkDates(center: CenterFile, today: string, add: AddIssue): void {
  const { activityReportDueOn: reportDue, renewalDueOn: renewal } = center;
  const lastReport = lastStep(center, 'faaliyet_raporu', center.lastActivityReportOn);
  const reported = mayBeDone('rapor', lastReport);
  const renewed = mayBeDone('yenileme', lastStep(center, 'yenileme'));
  // A report dated on the due day or later silences the reminder; an earlier one is just mentioned
  // in its text.
  if (reportDue && !(lastReport && lastReport >= reportDue)) {
    // A due day of today isn't past yet and gives 0 days. A date 30 days ahead still warns, one 31
    // days ahead doesn't.
    const days = daysBetween(today, reportDue);
    if (reportDue < today)
      add(
        'faaliyet_raporu_gecti',
        'kritik',
        `faaliyet raporu ${formatDateTR(reportDue)} tarihinde verilmeliydi, kayıtta bu tarihten sonra verilmiş rapor yok.${reported}`,
      );
    else if (days !== null && days <= ARGE_IND_YAKLASAN_GUN)
      add(
        'faaliyet_raporu_yaklasti',
        'uyari',
        `faaliyet raporu için kayıtlı tarih ${formatDateTR(reportDue)} (${days} gün sonra).${reported}`,
      );
  }
  // Unlike the report, a renewal step in the history doesn't silence this reminder, which lasts
  // until `renewalDueOn` is changed or cleared.
  if (renewal) {
    const days = daysBetween(today, renewal);
    if (renewal < today)
      add(
        'yenileme_gecti',
        'kritik',
        `yenileme için kayıtlı tarih ${formatDateTR(renewal)} geçti.${renewed}`,
      );
    else if (days !== null && days <= ARGE_IND_YAKLASAN_GUN)
      add(
        'yenileme_yaklasti',
        'uyari',
        `yenileme için kayıtlı tarih ${formatDateTR(renewal)} (${days} gün sonra).${renewed}`,
      );
  }
  if (
    !lastStep(center, 'denetim', center.lastAuditOn) &&
    ARGE_IND_CERTIFIED_PHASES.includes(center.filePhase)
  )
    add('denetim_tarihi_yok', 'bilgi', 'son denetim tarihi yazılmamış.');
  // Open steps don't touch the checks above, because `lastStep` passes over whatever isn't
  // completed. A cancellation still in progress, for example, shows up in this count and leaves
  // the certificate as it is.
  const open = center.events.filter(({ completed }) => !completed).length;
  if (open) add('acik_dosya_islemi', 'uyari', `${open} dosya işlemi tamamlanmadı.`);
}
