// The saves of the R&D staff, their status periods, tasks and days.
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  argeBordroDurumKaydet,
  argeBordroGorevKaydet,
  argeBordroGunKaydet,
  argeBordroPersonelKaydet,
} from '#shared/contracts/tesvik/personel/records.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { isAbsence } from '#shared/tesvik/personel/records.ts';
import { overlap, rangeOf, type Validity } from '#shared/tesvik/personel/segments.ts';
import { inScopeOf, type ScopeWorkplace } from '#shared/tesvik/personel/time.ts';
import { findById, saveWithHistory } from '../../db/history/save.ts';
import {
  argeAssignments,
  argeDayRecords,
  argePersonnel,
  argeStatusPeriods,
  sgkEmployees,
  sgkWorkplaces,
} from '../../db/schema/index.ts';
import { listDestekWorkplaces } from '../../db/stores/tesvik/destek/projects.ts';
import {
  type ArgePersonRow,
  findArgePerson,
  hasArgeDayRecord,
  listArgeDayRecords,
  listArgeIncentiveRuns,
  listArgeStatusPeriods,
} from '../../db/stores/tesvik/personel/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import { editedRecord, upsert } from '../../router/records.ts';
import { certifiedWorkplaces } from '../arge/certificates.ts';
import { assertDayCapacity, requirePerson, requireProject, requireWorkplace, takesMore } from './guards.ts';
import { followRole, mirrorDay } from './time-ledger.ts';
import { assignmentDto, dayDto, namesOf, personDto } from './views.ts';

/**
 * Checks and writes the records of the R&D staff. Each save first requires an active company, then
 * checks the person and whatever else the input names, and only then writes, leaves an audit entry
 * and returns the saved record. Some saves reach further: a changed workplace is written back to
 * older days, a status period is handed to followRole, and a day is mirrored as a time entry. A
 * person's record holds a single workplace, so keepFormerPlace and formerPlaceOn together keep
 * days from before a move with the place where they belong.
 */
type PersonRefs = Pick<ArgePersonRow, 'companyId' | 'workplaceId' | 'sgkEmployeeId'>;

/** The workplace and the insured employee that the person's record names. */
export function checkPersonRefs(
  ctx: HandlerContext,
  { companyId, workplaceId, sgkEmployeeId }: PersonRefs,
  before: Pick<PersonRefs, 'workplaceId'> | null,
) {
  // The former workplace goes along so that the guard can tell a kept choice from a new one.
  const workplace = requireWorkplace(ctx, companyId, workplaceId, before?.workplaceId);
  // The insured employee is tied to the company only through his own workplace, hence the two
  // lookups.
  const employer = sgkEmployeeId && findById(ctx, sgkEmployees, sgkEmployeeId)?.workplaceId;
  // An unknown employee, one without a workplace and one of another company end in the same
  // message. A person without an insured employee skips the check.
  if (sgkEmployeeId && (!employer || findById(ctx, sgkWorkplaces, employer)?.companyId !== companyId))
    throw fieldError('sgkEmployeeId', bulunamadiIletisi('SGK çalışanı', 'Listeden geçerli bir kayıt seçin.'));
  return workplace;
}

/** Whether the person has saved incentives, or days that count, under the law that the record names. */
function hasEarned({ db }: HandlerContext, { id, companyId, pathway, workplaceId }: ArgePersonRow): boolean {
  // Both lookups below take active records only, so archived runs and days don't hold the pathway
  // fast.
  const own = { personnelIds: [id], statuses: ['aktif'] as const };
  if (
    listArgeIncentiveRuns(db, own).some(
      (run) => run.pathway === pathway && (run.withholdingMinor || run.sgkSupportMinor),
    )
  )
    return true;
  // Keeps the rows by id, as the days below name their workplace only by that.
  const workplaces = new Map(
    listDestekWorkplaces(db, { companyIds: [companyId] }).map((row) => [row.id, row]),
  );
  // A day's own workplace goes before the person's, and one day in scope is enough.
  return listArgeDayRecords(db, own).some(({ workDate, ...day }) =>
    inScopeOf(pathway, workplaces.get(day.workplaceId ?? workplaceId ?? '') ?? null, null, workDate),
  );
}

/**
 * A person's record knows one workplace. Days that the former one covers and the new one doesn't, since it had no
 * certificate or branch yet, were worked in the former.
 */
function keepFormerPlace(ctx: HandlerContext, before: ArgePersonRow, after: ArgePersonRow): void {
  // Pathway and workplace are the newly saved ones; of the old record only the workplace is used.
  const { id, companyId, pathway, workplaceId } = after;
  // Without two different workplaces there was no move and no day to settle.
  if (!before.workplaceId || !workplaceId || before.workplaceId === workplaceId) return;
  const places = certifiedWorkplaces(ctx.db, companyId, namesOf(ctx.db, companyId).workplaces);
  const [former, current] = [places.get(before.workplaceId), places.get(workplaceId)];
  // With both ends open, the question below is only whether this kind of place fits the law at
  // all, whatever the dates of its certificate.
  const anyDay = { validFrom: null, validTo: null };
  // Whoever has left research altogether is told of his earlier months.
  if (!former || !current || !inScopeOf(pathway, { kind: current.kind, ...anyDay }, null, '')) return;
  // Goes through the person's active days of all months, since a move can touch days long past.
  for (const day of listArgeDayRecords(ctx.db, { personnelIds: [id], statuses: ['aktif'] })) {
    const covers = (place: ScopeWorkplace) => inScopeOf(pathway, place, null, day.workDate) === true;
    // Say the former place covers from 2023-01-01 and the new one from 2024-06-01. A day on
    // 2024-05-20 gets the former place written on it; one on 2024-06-03 stays without and follows
    // the person's new workplace. A day that already names a place is left alone.
    if (day.workplaceId || covers(current) || !covers(former)) continue;
    const moved = { ...day, workplaceId: former.id };
    // The mirrored time entry goes first, because the id it returns is saved with the day.
    const timeEntryId = mirrorDay(ctx, after, day.timeEntryId, moved);
    saveWithHistory(argeDayRecords, { ...moved, timeEntryId }, ctx.repo, 'Personelin o günkü işyeri yazıldı');
  }
}

/** The former workplace that carries a day off which is entered after its person moved; none where the own one does. */
function formerPlaceOn(ctx: HandlerContext, person: ArgePersonRow, date: string): string | null {
  const { id, companyId, pathway, workplaceId } = person;
  const places = certifiedWorkplaces(ctx.db, companyId, namesOf(ctx.db, companyId).workplaces);
  // Only a clear true counts as covered; any other answer is treated as no.
  const covers = (placeId: string | null) =>
    inScopeOf(pathway, places.get(placeId ?? '') ?? null, null, date) === true;
  // Null leaves the day without a workplace of its own, so it goes on following the person's
  // record.
  if (covers(workplaceId)) return null;
  // Days before and after count alike, so the nearest record may lie on either side of the date.
  const distance = ({ workDate }: { workDate: string }) => Math.abs(daysBetween(workDate, date) ?? 0);
  // At equal distance the earlier day wins: for a day off on 10 May, records on 8 and 12 May are
  // both two days away, and that of 8 May is taken.
  const [nearest] = listArgeDayRecords(ctx.db, { personnelIds: [id], statuses: ['aktif'] }).sort(
    (a, b) => distance(a) - distance(b) || a.workDate.localeCompare(b.workDate),
  );
  // Only the nearest record is asked. If it names no workplace, or one that doesn't cover the
  // date, the search goes no further back.
  return nearest?.workplaceId && covers(nearest.workplaceId) ? nearest.workplaceId : null;
}

/**
 * The checks run before the first write, and a changed workplace is followed up only after the
 * person is saved. Answers with the person and the workplace found on the way.
 */
export function savePerson(input: InputOf<typeof argeBordroPersonelKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, ...values } = input;
  const { personRef, pathway, hireDate, exitDate } = values;
  requireActiveCompany(ctx, companyId);
  const before = id ? requirePerson(ctx, companyId, id, false) : null;
  const workplace = checkPersonRefs(ctx, input, before);
  // ISO dates compare as text. Leaving on the day of the hire passes, and so does a missing date
  // on either side.
  if (hireDate && exitDate && exitDate < hireDate)
    throw fieldError('exitDate', 'İşten çıkış tarihi işe giriş tarihinden önce olamaz.');
  if (findArgePerson(ctx.db, input, id))
    throw fieldError('personRef', 'Bu personel koduyla etkin bir kayıt zaten var.');
  // Existing days bind the code, since time entries are matched by it; without days it may still
  // be corrected.
  if (before && before.personRef !== personRef && hasArgeDayRecord(ctx.db, before.id))
    throw fieldError(
      'personRef',
      'Süre kayıtları olan personelin kodu değiştirilemez; zaman kayıtları bu kodla eşleşir.',
    );
  // The record as it stood is asked, so it is the old law that must have earned nothing. hasEarned
  // reads runs and days, and is reached only when the pathway really changes.
  if (before && before.pathway !== pathway && hasEarned(ctx, before))
    throw fieldError(
      'pathway',
      'Personelin geçmiş ayları bu kanuna göre hesaplanıyor; kanunu değişirse o ayların teşviki kaybolur. Başka kanuna geçtiyse bu kayda geçişten önceki günü çıkış tarihi olarak yazın, sonrası için ayrı bir kodla yeni personel ekleyin.',
    );
  const saved = upsert(
    ctx,
    argePersonnel,
    { id, version },
    values,
    { companyId },
    { created: 'Ar-Ge personeli eklendi', updated: 'Ar-Ge personeli güncellendi' },
    { inArchive: true },
  );
  // Needs the old workplace and the saved one side by side. A new person has no earlier days to
  // settle.
  if (before) keepFormerPlace(ctx, before, saved);
  auditRecord(ctx, {
    table: getTableName(argePersonnel),
    id: saved.id,
    companyId,
    before: before && { personRef: before.personRef, pathway: before.pathway },
    after: { personRef, pathway },
  });
  return personDto(saved, workplace);
}

/** Nobody is two things at once. */
export function requireFreePeriod(
  { db }: Pick<HandlerContext, 'db'>,
  { id, personnelId, ...period }: Validity & { id?: string | undefined; personnelId: string },
): void {
  // The record's own id is passed over, or no saved period could be corrected without colliding
  // with itself. Both ends belong to a period: with a role open since 2024-01-01, a new one from
  // 2024-03-15 is refused until the first ends on 2024-03-14 or earlier.
  const other = listArgeStatusPeriods(db, { personnelIds: [personnelId], statuses: ['aktif'] }).find(
    (known) => known.id !== id && overlap(rangeOf(known), rangeOf(period)),
  );
  if (other)
    throw fieldError(
      'validFrom',
      `Bu tarih aralığı aynı personelin ${other.validFrom} tarihli statü kaydıyla çakışıyor. Ay içi statü değişikliğinde önceki kaydın bitiş tarihini kısaltın, sonra yeni kaydı ekleyin.`,
    );
}

/** The person's own record that a form corrects; another's is as good as none. */
function editedOfPerson<T extends typeof argeStatusPeriods | typeof argeAssignments | typeof argeDayRecords>(
  ctx: HandlerContext,
  table: T,
  noun: string,
  {
    id = null,
    companyId,
    personnelId,
  }: { id?: string | null | undefined; companyId: string; personnelId: string },
): T['$inferSelect'] | null {
  // The lookup goes by company, so whose record it is within the company is left to the next line.
  const record = editedRecord<T>(ctx, { table, noun }, { id, companyId });
  // Answers as if the record didn't exist, so a form for one person can't take over a colleague's
  // record.
  if (record && record.personnelId !== personnelId) throw new ZvError('BULUNAMADI', bulunamadiIletisi(noun));
  return record;
}

/**
 * The old record has to be read before the write, because both the audit entry and followRole need
 * it.
 */
export function saveStatusPeriod(input: InputOf<typeof argeBordroDurumKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, personnelId, ...values } = input;
  requireActiveCompany(ctx, companyId);
  requirePerson(ctx, companyId, personnelId);
  // Takes the whole input, so the id comes along and a corrected period isn't measured against
  // itself.
  requireFreePeriod(ctx, input);
  const before = editedOfPerson(ctx, argeStatusPeriods, 'Statü kaydı', input);
  const saved = upsert(
    ctx,
    argeStatusPeriods,
    { id, version },
    values,
    { companyId, personnelId },
    { created: 'Statü kaydı eklendi', updated: 'Statü kaydı güncellendi' },
  );
  const { role, validFrom, validTo } = saved;
  auditRecord(ctx, {
    table: getTableName(argeStatusPeriods),
    id: saved.id,
    companyId,
    before: before && { role: before.role, validFrom: before.validFrom },
    after: { role, validFrom, validTo },
  });
  // Both versions go along. If a period from 1 March is changed to begin on 10 March, the first
  // nine days lie only in the old one and would otherwise be missed.
  followRole(ctx, before ? [before, saved] : [saved]);
  return saved;
}

/**
 * Has no check for overlaps, unlike a status period: a person may have tasks on several projects
 * at the same time.
 */
export function saveAssignment(input: InputOf<typeof argeBordroGorevKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, personnelId, ...values } = input;
  const { projectId, validFrom, validTo } = values;
  requireActiveCompany(ctx, companyId);
  requirePerson(ctx, companyId, personnelId);
  const before = editedOfPerson(ctx, argeAssignments, 'Proje görevi', input);
  const project = requireProject(ctx, companyId, projectId, before?.projectId);
  // A task without a start or an end passes, and one that begins and ends on the same day does
  // too.
  if (validFrom && validTo && validTo < validFrom)
    throw fieldError('validTo', 'Bitiş tarihi başlangıç tarihinden önce olamaz.');
  const saved = upsert(
    ctx,
    argeAssignments,
    { id, version },
    values,
    { companyId, personnelId },
    { created: 'Proje görevi eklendi', updated: 'Proje görevi güncellendi' },
  );
  auditRecord(ctx, {
    table: getTableName(argeAssignments),
    id: saved.id,
    companyId,
    after: { projectId, personnelId },
  });
  return assignmentDto(saved, project);
}

export function saveDay(input: InputOf<typeof argeBordroGunKaydet>, ctx: HandlerContext) {
  const { id, version, companyId, personnelId, ...values } = input;
  const { workDate, category, minutes } = values;
  requireActiveCompany(ctx, companyId);
  const person = requirePerson(ctx, companyId, personnelId);
  // Read before anything is changed, as its category, workplace, minutes and time entry all matter
  // below. A day off that is corrected keeps the workplace it had; one newly entered, or changed
  // from work, asks formerPlaceOn.
  const before = editedOfPerson(ctx, argeDayRecords, 'Süre kaydı', input);
  // The form asks for no workplace of a day off.
  if (isAbsence(category))
    values.workplaceId =
      (before && isAbsence(before.category) && before.workplaceId) || formerPlaceOn(ctx, person, workDate);
  const project = requireProject(ctx, companyId, values.projectId, before?.projectId);
  // Has to follow the step for days off, which may have put another workplace into the values.
  const workplace = requireWorkplace(ctx, companyId, values.workplaceId, before?.workplaceId);
  // The day itself and its mirrored entry are named so that their old minutes aren't added to the
  // new ones. Raising a day from 300 to 420 minutes must be measured as 420, not as 720.
  if (takesMore(before, values))
    assertDayCapacity(ctx, person, values, [id ?? null, before?.timeEntryId ?? null]);
  // Comes before the day is saved, since the day stores the id of its time entry. A new day has no
  // entry yet and passes null.
  const timeEntryId = mirrorDay(ctx, person, before?.timeEntryId ?? null, values);
  const saved = upsert(
    ctx,
    argeDayRecords,
    { id, version },
    { ...values, timeEntryId },
    { companyId, personnelId },
    { created: 'Süre kaydı eklendi', updated: 'Süre kaydı güncellendi' },
  );
  auditRecord(ctx, {
    table: getTableName(argeDayRecords),
    id: saved.id,
    companyId,
    before: before && { workDate: before.workDate, category: before.category, minutes: before.minutes },
    after: { workDate, category, minutes },
  });
  return dayDto(saved, project, workplace);
}
