/*
 * Decides whether a technopark project may take new records, and judges whether its revenue lines
 * fall in scope. A save passes registeredProject first and then gives the revenue, its assessment
 * and its links to scopeOf. Lists go through scopeReader, which loads activities and rights once
 * and puts line after line through the same scopeOf, so that both ways judge alike. Either way
 * needs the due date of a return, which comes from returnDueReader.
 */
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import {
  type AssessmentFacts,
  checkScope,
  type ScopeResult,
  scopeInputOf,
} from '#shared/tesvik/teknokent/scope.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { destekProjects } from '../../db/schema/index.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { extendedReturnDue } from '../../db/stores/takvim/return-due.ts';
import type { DestekProjectRow, ProjectFilter } from '../../db/stores/tesvik/destek/projects.ts';
import type { TgbRevenueLine } from '../../db/stores/tesvik/teknokent/lines.ts';
import {
  findActiveTgbRegistration,
  listTgbActivities,
  listTgbIpRights,
  type TgbActivityRow,
  type TgbIpRightRow,
  type TgbRegistrationRow,
  zoneReader,
} from '../../db/stores/tesvik/teknokent/records.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

type Reader = Pick<HandlerContext, 'db'>;

interface RegisteredProject {
  project: DestekProjectRow;
  registration: TgbRegistrationRow;
}

/** What belongs to a technopark project is saved only while the project is in use and registered in its zone. */
export function registeredProject({ db }: Reader, companyId: string, projectId: string): RegisteredProject {
  // A project of another company gets the same answer as one that doesn't exist. A missing row
  // fails this comparison too, so the code below can rely on having a project.
  const project = findById({ db }, destekProjects, projectId);
  if (project?.companyId !== companyId) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Proje'));
  if (project.status !== 'aktif')
    throw fieldError('projectId', 'Arşivdeki projeye kayıt eklenemez. Önce projeyi yeniden etkinleştirin.');
  const registration = findActiveTgbRegistration(db, projectId);
  if (!registration)
    throw fieldError(
      'projectId',
      'Bu projenin TGB kaydı yok. Önce "Teknokent Projeleri" ekranında projeye TGB kaydı açın.',
    );
  return { project, registration };
}

/** The last day for the return in which a company declares the income of a day. */
export function returnDueReader(db: Db): (companyId: string, day: string) => string {
  // One reader for each company, kept as long as the returned function: a list of many lines reads
  // a company's years and type once.
  const known = new Map<string, (day: string) => string>();
  const readerOf = (companyId: string) => {
    const { fiscalYearAt } = companyYears(db, companyId);
    const { companyType } = requireCompany(db, companyId);
    // The day counts only through the end of its fiscal year. In a calendar year, 2024-03-05 and
    // 2024-11-20 both ask for the return of the year that ends on 2024-12-31.
    return (day: string) => extendedReturnDue(db, fiscalYearAt(day).endDate, companyType);
  };
  return (companyId, day) => {
    const reader = known.get(companyId) ?? readerOf(companyId);
    known.set(companyId, reader);
    return reader(day);
  };
}

export interface ScopeLinks {
  returnDueOn: string;
  registration: TgbRegistrationRow;
  activity: TgbActivityRow | null | undefined;
  ip: TgbIpRightRow | null | undefined;
}

/** A link to an archived activity or right no longer counts. */
const inUse = <Row extends { status: string }>(row: Row | null | undefined): Row | null =>
  row?.status === 'aktif' ? row : null;

/**
 * Saving and listing both judge here. Archived links become null before the check, so archiving an
 * activity or a right can change the result of a line assessed earlier.
 */
export const scopeOf = (
  revenue: Pick<TgbRevenueLine, 'revenueDate' | 'kind'>,
  assessment: AssessmentFacts,
  { activity, ip, ...links }: ScopeLinks,
): ScopeResult =>
  checkScope(scopeInputOf({ revenue, assessment, ...links, activity: inUse(activity), ip: inUse(ip) }));

const byId = <Row extends { id: string }>(rows: readonly Row[]) => new Map(rows.map((row) => [row.id, row]));

/** Judges the revenue lines of some projects; an unassessed line has no result. */
export function scopeReader(db: Db, filter: ProjectFilter) {
  // Activities and rights are read when the reader is made; what is saved afterwards needs a new
  // reader.
  const active = { ...filter, statuses: ['aktif'] } as const;
  const registrationOf = zoneReader(db, filter);
  const activities = byId(listTgbActivities(db, active));
  const rights = byId(listTgbIpRights(db, active));
  const returnDueOn = returnDueReader(db);
  return (line: TgbRevenueLine): { result: ScopeResult; ip: TgbIpRightRow | null } | null => {
    const { assessment } = line;
    // Looked up with the day of the revenue, since a project that moved has a registration for
    // each zone. Without one for that day the line stays unjudged.
    const registration = registrationOf(line.projectId, line.revenueDate);
    if (!assessment || !registration) return null;
    const activity = activities.get(assessment.activityId ?? '');
    const ip = rights.get(assessment.ipRightId ?? '') ?? null;
    const links = {
      registration,
      activity,
      ip,
      returnDueOn: returnDueOn(registration.companyId, line.revenueDate),
    };
    return { result: scopeOf(line, assessment, links), ip };
  };
}
