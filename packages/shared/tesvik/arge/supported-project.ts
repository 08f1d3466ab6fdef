// On which days a project outside the centres carries its spending into the deduction: while somebody supports it.
import { holdsOn, type Span } from '../../dates/span.ts';
import { formatDateTR } from '../../text/dates.ts';
import { PROJECT_PHASE_LABELS, type ProjectPhase } from '../destek/projects.ts';
import type { TkdStage } from '../tubitak/codes.ts';
import type { CertificateStanding } from './certificate.ts';
import type { ArgeOutcome } from './records.ts';

export interface SupportedProject {
  code: string;
  phase: ProjectPhase;
  startDate: string | null;
  approvalDate: string | null;
  /** As it was planned, or extended since. */
  endDate: string | null;
  outcome: ArgeOutcome;
  outcomeDate: string | null;
  transferredOn: string | null;
  /** How its file at the institution ended; none while it runs, and where somebody else supports the project. */
  endedFile: { stage: TkdStage; closedOn: string | null } | null;
}

type Standing = Pick<SupportedProject, 'phase' | 'endedFile'>;

/** Nobody has said yes, whatever the project's path says. A draft's phase says nothing yet. */
export const wasNeverSupported = ({ phase, endedFile }: Standing): boolean =>
  phase === 'basvuruldu' || phase === 'degerlendirmede' || endedFile?.stage === 'reddedildi';

/** Of a cancelled project the days until its end stay supported, where the records name it. */
export const isUnsupported = (project: Omit<SupportedProject, 'code'>): boolean =>
  wasNeverSupported(project) || (project.phase === 'iptal_edildi' && !supportSpan(project).to);

export function supportSpan({
  startDate,
  approvalDate,
  outcome,
  outcomeDate,
  transferredOn,
  endedFile,
}: Omit<SupportedProject, 'code' | 'phase' | 'endDate'>): Span {
  const ends = [outcome === 'devam' ? null : outcomeDate, transferredOn, endedFile?.closedOn ?? null];
  return { from: startDate ?? approvalDate, to: ends.filter((end) => end !== null).sort()[0] };
}

/**
 * Why a centre's project may not bear the spending of a day: it had changed hands before, or was cancelled. An invoice that
 * came late needs a reason of its own.
 */
export function endedInCenter(project: SupportedProject, day: string): string | null {
  const { code, phase, transferredOn } = project;
  if (transferredOn && day > transferredOn)
    return `${code} projesi ${formatDateTR(transferredOn)} tarihinde devredildi; sonraki gider sayılmadı. Gider yine de şirketinse bunu "İndirim kararının gerekçesi" alanına yazın; projeyi şirket devraldıysa proje bağındaki devir tarihini silin.`;
  if (phase !== 'iptal_edildi') return null;
  const { to } = supportSpan(project);
  if (!to)
    return `${code} projesi iptal edildi, ama hangi gün sona erdiği belli değil. Proje bağına sonuç tarihini yazın; o güne kadarki giderler sayılır.`;
  return day > to
    ? `${code} projesi ${formatDateTR(to)} tarihinde sona erdi; sonraki gider sayılmadı. Gider o günden önceki çalışma içinse bunu "İndirim kararının gerekçesi" alanına yazın.`
    : null;
}

export function supportedOn(project: SupportedProject, day: string): CertificateStanding {
  const doubt = (reason: string): CertificateStanding => ({ state: 'belirsiz', reason });
  const { code, phase, endDate, endedFile } = project;
  if (endedFile?.stage === 'reddedildi')
    return doubt(
      `${code} projesinin TÜBİTAK başvurusu reddedildi; harcama, ancak proje desteklenirse indirime girer. Başka bir kurum destekliyorsa onun destek kaydını projeye ekleyin.`,
    );
  if (isUnsupported(project))
    return doubt(
      `${code} projesinin aşaması "${PROJECT_PHASE_LABELS[phase]}"; harcama, ancak proje desteklenirse indirime girer.`,
    );
  const { from, to } = supportSpan(project);
  if (endedFile?.stage === 'sonlandirildi' && !to)
    return doubt(
      `${code} projesinin TÜBİTAK sözleşmesi sonlandırıldı, ama günü belli değil; dosyaya kapanış tarihini yazın.`,
    );
  if (!to && endDate && day > endDate)
    return doubt(
      `${code} projesinin bitiş tarihi ${formatDateTR(endDate)}; sonrası sayılmadı. Süresi uzatıldıysa projenin bitiş tarihini, gider bitişten önceye aitse giderin tarihini düzeltin.`,
    );
  if (holdsOn({ from, to }, day)) return { state: 'gecerli', reason: null };
  return from && day < from
    ? doubt(`${code} projesi ${formatDateTR(from)} tarihinde başladı; öncesi sayılmadı.`)
    : doubt(`${code} projesi ${formatDateTR(to ?? day)} tarihinde sona erdi; sonrası sayılmadı.`);
}
