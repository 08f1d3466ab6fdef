// On which days a centre's certificate carries its projects and its staff. Whatever the law grants to a centre ends with it.
import { formatDateTR } from '../../text/dates.ts';
import {
  ARGE_IND_CERTIFIED_PHASES,
  ARGE_IND_FILE_PHASE_LABELS,
  type ArgeEventKind,
  type ArgeFilePhase,
} from './records.ts';

export interface CertificateFile {
  name: string;
  filePhase: ArgeFilePhase;
  certificateDate: string | null;
  suspendedOn: string | null;
  cancelledOn: string | null;
  events: readonly { eventKind: ArgeEventKind; eventDate: string; completed: boolean }[];
  /** Why the day's three months had too little staff for what the law grants; none where the records don't say so. */
  shortageOn?(day: string): string | null;
}

export interface CertificateStanding {
  /** `belirsiz` where the file leaves open whether the day counts. */
  state: 'gecerli' | 'iptal' | 'belirsiz';
  /** A whole sentence on why the certificate doesn't carry the day. */
  reason: string | null;
  /** Why what it carries may be lost all the same. */
  doubt?: string | null;
}

const VALID: CertificateStanding = { state: 'gecerli', reason: null };

/** The latest day on which such a step was done, whether a field of the file (`known`) or its history says so. */
export const lastStep = (
  { events }: Pick<CertificateFile, 'events'>,
  kind: ArgeEventKind,
  known: string | null = null,
): string | null =>
  events
    .flatMap(({ eventKind, completed, eventDate }) => (eventKind === kind && completed ? eventDate : []))
    .concat(known ?? [])
    .sort()
    .at(-1) ?? null;

/** The day from which the certificate is gone, wherever the file says so. */
export const cancellationDay = (file: Pick<CertificateFile, 'cancelledOn' | 'events'>): string | null =>
  file.cancelledOn ?? lastStep(file, 'iptal');

export function certificateOn(file: CertificateFile, day: string): CertificateStanding {
  const { name, filePhase, certificateDate } = file;
  const because = (state: 'iptal' | 'belirsiz', text: string): CertificateStanding => ({
    state,
    reason: `“${name}” için merkez belgesi ${text}`,
  });
  const cancelled = cancellationDay(file);
  const { suspendedOn: suspended } = file;
  // A certificate of a later day is a new one, which carries the days from then on.
  const renewed = cancelled && certificateDate && certificateDate > cancelled ? certificateDate : null;
  const hasEnded = (end: string | null): end is string =>
    end !== null && day >= end && !(renewed && end < renewed && day >= renewed);
  if (hasEnded(cancelled))
    return because('iptal', `${formatDateTR(cancelled)} tarihinde iptal edildi; sonrası teşvik dışıdır.`);
  if (hasEnded(suspended))
    return because('belirsiz', `${formatDateTR(suspended)} tarihinden beri askıda; sonrası sayılmadı.`);
  if (renewed) return VALID;
  if (!cancelled && !suspended && !ARGE_IND_CERTIFIED_PHASES.includes(filePhase)) {
    const phase = ARGE_IND_FILE_PHASE_LABELS[filePhase].toLocaleLowerCase('tr');
    return because('belirsiz', `henüz yok (dosya aşaması: ${phase}).`);
  }
  if (certificateDate && day < certificateDate)
    return because(
      'belirsiz',
      `${formatDateTR(certificateDate)} tarihli; öncesi sayılmadı. Belge yenilendiyse ilk belgenin tarihini yazın.`,
    );
  return VALID;
}
