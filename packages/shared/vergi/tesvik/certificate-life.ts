// What has happened to an investment certificate, and what ended on that day. Whoever calculates with one asks here.

import type { Span } from '../../dates/span.ts';
import type { NumberedYears } from '../../sirket/periods/fiscal-year.ts';
import type { LifecycleEventKind } from '../../tesvik/yatirim/yasam/event-kinds.ts';
import { formatDateTR } from '../../text/dates.ts';
import type { CertificateStatus } from './certificates.ts';

export interface CertificateLife {
  appliedOn: string | null;
  issuedOn: string | null;
  /** The last time. */
  revisedOn: string | null;
  /** Nobody may know the day of a completion or cancellation. */
  completed: boolean;
  completedOn: string | null;
  expiresOn: string | null;
  transferredOn: string | null;
  cancelled: boolean;
  cancelledOn: string | null;
}

export interface LifeRecords {
  certificate: {
    status: CertificateStatus;
    issueDate: string | null;
    endDate: string | null;
    revisionDate: string | null;
    completionVisaDate: string | null;
  };
  appliedOn: string | null;
  /** As the certificate's tax details have it. */
  transferDate: string | null;
  /** The active ones in the order in which they happened. */
  events: readonly { kind: LifecycleEventKind; eventDate: string }[];
}

export function certificateLife({
  certificate,
  appliedOn,
  transferDate,
  events,
}: LifeRecords): CertificateLife {
  const dayOf = (kind: LifecycleEventKind) =>
    events.findLast((event) => event.kind === kind)?.eventDate ?? null;
  const completedOn = dayOf('tamamlama_vizesi') ?? certificate.completionVisaDate;
  const cancelledOn = dayOf('iptal_karari');
  return {
    appliedOn,
    issuedOn: certificate.issueDate ?? dayOf('belge_verildi'),
    revisedOn: [dayOf('revizyon') ?? '', certificate.revisionDate ?? ''].sort()[1] || null,
    completed: certificate.status === 'tamamlandi' || completedOn !== null,
    completedOn,
    expiresOn: certificate.endDate,
    transferredOn: transferDate ?? dayOf('devir'),
    cancelled: certificate.status === 'iptal' || cancelledOn !== null,
    cancelledOn,
  };
}

export interface Ending {
  /** The last day that still counts. */
  day: string;
  /** "12.03.2026 tarihinde tamamlandı" */
  text: string;
}

const ended = (day: string | null, what: string): Ending[] =>
  day ? [{ day, text: `${formatDateTR(day)} tarihinde ${what}` }] : [];

/** What first ended new spending and new purchases. The contribution already earned is used on after a completion. */
export function spendingEnd(life: CertificateLife): Ending | null {
  const ends = [
    ...ended(life.completedOn, 'tamamlandı'),
    ...ended(life.expiresOn, 'sona erdi'),
    ...ended(life.transferredOn, 'devredildi'),
    ...ended(life.cancelledOn, 'iptal edildi'),
  ];
  return ends.toSorted((a, b) => a.day.localeCompare(b.day))[0] ?? null;
}

/** Why a day lies before the certificate: spending counts from the application on, so nothing is earned before it. */
export function notBegun({ appliedOn, issuedOn }: CertificateLife, day: string): string | null {
  const begun = appliedOn ?? issuedOn;
  return begun && day < begun
    ? `Teşvik belgesi ${formatDateTR(begun)} tarihinde başladı; önceki dönemlerde katkı doğmaz.`
    : null;
}

/** Between which days purchases are free of VAT: the tax office's exemption rests on the issued certificate. */
export const purchaseSpan = (life: CertificateLife): Span => ({
  from: life.issuedOn,
  to: spendingEnd(life)?.day,
});

interface Operation {
  kismiIsletmeTarihi?: string | null;
  tamIsletmeTarihi?: string | null;
}

/** From which day an investment has earnings of its own: it operates in part or as a whole (KVK art. 32/A-1, 4). */
export const operationStart = ({ kismiIsletmeTarihi, tamIsletmeTarihi }: Operation): string | null =>
  [kismiIsletmeTarihi, tamIsletmeTarihi].flatMap((day) => day ?? []).sort()[0] ?? null;

/** Why the investment has no earnings yet in a period that ends on the day. */
export function notOperating(operation: Operation, periodEnd: string): string | null {
  const start = operationStart(operation);
  return start && start > periodEnd
    ? `Yatırım ${formatDateTR(start)} tarihinde işletmeye geçti; kendi kazancına indirimli oran o günün içinde olduğu geçici vergi döneminden itibaren uygulanır (KVK md. 32/A-1 ve 4).`
    : null;
}

/** An old certificate's rate is open to other income while the investment goes on: only the user can tell that apart. */
export const otherIncomeSince = (day: string): string =>
  `Yatırım ${formatDateTR(day)} tarihinde bitti; diğer faaliyet kazancına indirimli oran yalnız o günün içinde olduğu geçici vergi döneminin sonuna kadar uygulanır. Bu belgeye düşen diğer kazancı sonraki dönemlerinki olmadan yazın.`;

/** Nobody needs to extend or complete it any more. What is only planned for a later day settles nothing. */
export function isSettledLife(life: CertificateLife, asOf: string): boolean {
  const { completed, completedOn, cancelled, cancelledOn, transferredOn } = life;
  return (
    (completed && (completedOn ?? asOf) <= asOf) ||
    (cancelled && (cancelledOn ?? asOf) <= asOf) ||
    (transferredOn !== null && transferredOn <= asOf)
  );
}

/** What to heed in a period that ends on the day, where the term ran out before the investment was complete. */
export function expiredNotes(certificateNo: string, life: CertificateLife, periodEnd: string): string[] {
  const { completed, cancelled, transferredOn, expiresOn } = life;
  return expiresOn && expiresOn < periodEnd && !completed && !cancelled && !transferredOn
    ? [
        `${certificateNo}: belge ${formatDateTR(expiresOn)} tarihinde sona erdi, tamamlama vizesi yazmıyor. Yatırım sürmüyorsa katkıyı diğer kazançta kullanmayın; tamamlanmazsa alınmayan vergi gecikme faiziyle istenir (KVK md. 32/A-6). Süre uzatıldıysa ya da yatırım tamamlandıysa tarihini belgeye yazın.`,
      ]
    : [];
}

export const IPTAL_GERI_ISTER =
  'yararlanılan indirimli vergi gecikme faiziyle geri istenir (KVK md. 32/A-5 ve 6)';

export interface EndOfUse {
  /** The first fiscal year in which nothing may be used; none where it is all years. */
  from: number | null;
  code: 'belge_iptal' | 'belge_devredildi';
  message: string;
  /** Within the year before: until when its earnings are the owner's, and why what they use may be too much. */
  transfer: { day: string; doubt: string } | null;
}

/** A certificate that was entered by mistake gives nothing. */
export const IN_ARCHIVE: EndOfUse = {
  from: null,
  code: 'belge_iptal',
  message: 'Belge arşivde; katkısı sayılmadı. Yanlışlıkla arşivlendiyse yeniden etkinleştirin.',
  transfer: null,
};

/** A transfer and a cancellation end every use; a completed or expired certificate's contribution is used on. */
export function endOfUse(
  { cancelled, cancelledOn, transferredOn }: CertificateLife,
  years: NumberedYears,
): EndOfUse | null {
  if (cancelled) {
    const [ending] = ended(cancelledOn, 'iptal edildi');
    return {
      from: null,
      code: 'belge_iptal',
      message: `Belge ${ending?.text ?? 'iptal edilmiş'}; katkısı kullanılamaz, ${IPTAL_GERI_ISTER}.`,
      transfer: null,
    };
  }
  const [transfer] = ended(transferredOn, 'devredildi');
  if (!transfer) return null;
  // The old owner has the earnings up to that day, the new one all later ones (KVK md. 32/A-7).
  const year = years.numberOf(transfer.day);
  const { startDate, endDate } = years.yearOf(year);
  return {
    from: startDate === transfer.day ? year : year + 1,
    code: 'belge_devredildi',
    message: `Belge ${transfer.text}; katkının kalanını devralan kullanır (KVK md. 32/A-7). Belgeyi devralan sizseniz devir tarihini silin; önceki sahibinin harcamalarını belgenin harcamalarına, kullandığı ve bıraktığı katkıyı belgeye yazın.`,
    transfer:
      startDate < transfer.day && transfer.day < endDate
        ? {
            day: transfer.day,
            doubt: `Belge ${transfer.text}: indirimli oran yalnız o güne kadarki kazanca uygulanır (KVK md. 32/A-7). Belgeyi devralan sizseniz devir tarihini silin.`,
          }
        : null,
  };
}

/** Why nothing may be used in a year. */
export const endedIn = (end: EndOfUse | null | undefined, year: number): EndOfUse | null =>
  end && (end.from === null || year >= end.from) ? end : null;

/** Why a use in a period that ends on the day may be too much: only the user can tell the earnings apart. */
export const transferDoubt = (end: EndOfUse | null | undefined, periodEnd: string): string | undefined =>
  end?.transfer && end.transfer.day < periodEnd ? end.transfer.doubt : undefined;
