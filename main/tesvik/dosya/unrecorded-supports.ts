// What institutions have granted by their files, of which no general support record tells.
import type { BenefitKind } from '#shared/tesvik/destek/support-records.ts';
import { KOS_BENEFIT_KIND } from '#shared/tesvik/kosgeb/codes.ts';
import { supportOfLine } from '#shared/tesvik/kosgeb/support-amount.ts';
import { isContracted, TKD_FAILED_STAGES } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../../db/connection.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import { listKosFiles, listKosSupportLines } from '../../db/stores/tesvik/kosgeb/records.ts';
import { listTkdFiles } from '../../db/stores/tesvik/tubitak/records.ts';

/**
 * A grant known from an institution's file alone, in a shape common to both institutions.
 */
export interface UnrecordedSupport {
  companyId: string;
  /** Of a KOSGEB file only its support record tells. */
  projectId: string | null;
  title: string;
  benefitKind: BenefitKind;
  /** None while the institution hasn't told. */
  amountMinor: number | null;
}

/**
 * No credit counts as refused here; lines that name a credit are left out before their amount is
 * worked out.
 */
const NO_CREDITS: ReadonlySet<string> = new Set();

/**
 * Goes through active files only. KOSGEB grants are found line by line with their amounts, TÜBİTAK
 * grants file by file without one.
 */
export function unrecordedSupports(db: Db, companyIds: readonly string[]): UnrecordedSupport[] {
  const active = { companyIds, statuses: ['aktif'] as const };
  const files = new Map(listKosFiles(db, active).map((file) => [file.id, file]));
  // Without active files no line could find its file, so the query is saved.
  const lines = files.size ? listKosSupportLines(db, active) : [];
  const kosgeb = lines.flatMap((line): UnrecordedSupport[] => {
    // A line is passed over when its file isn't active, when a support record already tells of it,
    // or when it names a line that it returns.
    const file = files.get(line.fileId);
    // Whether its bank gives a credit decides on the support for it.
    if (!file || line.supportId || line.returnsLineId || line.creditId) return [];
    // All lines go along, also those passed over above, because the amount is worked out with the
    // others in view.
    const { decision, amountMinor } = supportOfLine({ ...file, refusedCredits: NO_CREDITS }, line, lines);
    // Only a known zero is dropped. An approved line whose amount is null stays, for the grant
    // exists though its sum isn't known.
    if (decision !== 'onaylandi' || amountMinor === 0) return [];
    const { companyId, title } = file;
    const benefitKind = KOS_BENEFIT_KIND[line.supportKind];
    return [{ companyId, projectId: null, title: `${title} · ${line.element}`, benefitKind, amountMinor }];
  });
  // A contract is what counts as a grant here; a file that has since reached a failed stage no
  // longer does.
  const open = listTkdFiles(db, active).filter(
    (file) => !file.supportId && isContracted(file) && !TKD_FAILED_STAGES.includes(file.stage),
  );
  const projects = open.length ? listDestekProjects(db, active) : [];
  // A file whose project isn't among the active ones is left out, since the title needs the
  // project's code. The optional access only serves the line before that check.
  const tubitak = open.flatMap(({ companyId, projectId }): UnrecordedSupport[] => {
    const project = projects.find(({ id }) => id === projectId);
    const title = `TÜBİTAK desteği · ${project?.code}`;
    return project ? [{ companyId, projectId, title, benefitKind: 'hibe', amountMinor: null }] : [];
  });
  return [...tubitak, ...kosgeb];
}
