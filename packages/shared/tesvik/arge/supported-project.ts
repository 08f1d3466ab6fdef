// On which days a project outside the centres carries its spending into the deduction: while somebody supports it.
import { holdsOn, type Span } from '../../dates/span.ts';
import { formatDateTR } from '../../text/dates.ts';
import { PROJECT_PHASE_LABELS, type ProjectPhase } from '../destek/projects.ts';
import type { CertificateStanding } from './certificate.ts';
import type { ArgeOutcome } from './records.ts';

export interface SupportedProject {
  code: string;
  phase: ProjectPhase;
  startDate: string | null;
  approvalDate: string | null;
  outcome: ArgeOutcome;
  outcomeDate: string | null;
  transferredOn: string | null;
}

/** Under these nobody has said yes, whatever the project's path says. A draft's phase says nothing yet. */
const UNSUPPORTED_PHASES: readonly ProjectPhase[] = ['basvuruldu', 'degerlendirmede', 'iptal_edildi'];

export const isUnsupported = ({ phase }: Pick<SupportedProject, 'phase'>): boolean =>
  UNSUPPORTED_PHASES.includes(phase);

export function supportSpan({
  startDate,
  approvalDate,
  outcome,
  outcomeDate,
  transferredOn,
}: Omit<SupportedProject, 'code' | 'phase'>): Span {
  const ends = [outcome === 'devam' ? null : outcomeDate, transferredOn];
  return { from: startDate ?? approvalDate, to: ends.filter((end) => end !== null).sort()[0] };
}

export function supportedOn(project: SupportedProject, day: string): CertificateStanding {
  const doubt = (reason: string): CertificateStanding => ({ state: 'belirsiz', reason });
  const { code, phase } = project;
  if (isUnsupported(project))
    return doubt(
      `${code} projesinin aşaması "${PROJECT_PHASE_LABELS[phase]}"; harcama, ancak proje desteklenirse indirime girer.`,
    );
  const { from, to } = supportSpan(project);
  if (holdsOn({ from, to }, day)) return { state: 'gecerli', reason: null };
  return from && day < from
    ? doubt(`${code} projesi ${formatDateTR(from)} tarihinde başladı; öncesi sayılmadı.`)
    : doubt(`${code} projesi ${formatDateTR(to ?? day)} tarihinde sona erdi; sonrası sayılmadı.`);
}
