// Whether a project stood under its law on the day for which an exemption is claimed with it.
import { outsideWageSpan, waivesWageOn } from '#shared/tesvik/teknokent/window.ts';
import type { Db } from '../../db/connection.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { zoneReader } from '../../db/stores/tesvik/teknokent/records.ts';
import { standingOfProjects } from '../arge/expense-context.ts';

export type ProjectLaw = '5746' | '4691';

/** Gives why a project carries no exemption on a day; none while it does, and where the records don't tell. */
export function projectDays(
  db: Db,
  companyId: string,
): (projectId: string | null, law: ProjectLaw) => (day: string) => string | null {
  const projects = new Map(listDestekProjects(db, { companyIds: [companyId] }).map((row) => [row.id, row]));
  const standingOn = standingOfProjects(db, companyId);
  const zoneOn = zoneReader(db, { companyIds: [companyId] });
  return (projectId, law) => (day) => {
    const project = projects.get(projectId ?? '');
    if (!project) return null;
    const zone = law === '4691' ? zoneOn(project.id, day) : undefined;
    if (zone)
      return waivesWageOn(zone, day) === false ? outsideWageSpan(`${project.code} projesi`, zone, day) : null;
    const standing = law === '5746' ? standingOn(project.id, day) : null;
    if (standing)
      return standing.state === 'gecerli'
        ? null
        : `${project.code} projesinin Kanun kapsamında olduğu o gün için belli değil; projenin aşamasını, sonuç tarihini ve merkezinin belgesini kontrol edin.`;
    return project.phase === 'iptal_edildi' && !(project.endDate && day <= project.endDate)
      ? `${project.code} projesi iptal edildi; sonraki işlem muaf sayılmadı. Sona erdiği günü projenin bitiş tarihine yazın.`
      : null;
  };
}
