/*
 * Decides from a programme's standing, a call's entered status and its dates whether applications
 * are taken on a given day. The entered status is first brought up to date by the opening day,
 * then checked against both dates. The same test serves a plain yes or no for a catalogue entry
 * and the card's tone, label and reason. Today is passed in, so the results depend on the
 * arguments alone.
 */
import { formatDate } from '../../../text/dates.ts';
import type { CallStatus, ProgramStatus } from '../catalogue.ts';

export interface CallDates {
  callStatus: CallStatus;
  opensOn: string | null;
  closesOn: string | null;
}

export const CARD_TONES = ['success', 'warning', 'neutral', 'danger'] as const;

export interface CardState {
  openForApplication: boolean;
  tone: (typeof CARD_TONES)[number];
  label: string;
  reason: string;
}

/**
 * Days are compared as text, which needs year-month-day form. Both bounds are inclusive: a call
 * closing on 2026-03-31 has not ended on that day. A missing opening day counts as opened, which
 * is why `callStatusOn` tests for null itself.
 */
export const opened = ({ opensOn }: CallDates, today: string) => opensOn === null || opensOn <= today;
export const ended = ({ closesOn }: CallDates, today: string) => closesOn !== null && closesOn < today;

/** What was announced with its first day is open from that day on, whoever has entered it. */
export const callStatusOn = (call: CallDates, today: string): CallStatus =>
  call.callStatus === 'yaklasan' && call.opensOn !== null && opened(call, today) ? 'acik' : call.callStatus;

/** A call without an opening or closing date is not bound on that side. */
const isOpen = (call: CallDates, programStatus: ProgramStatus, today: string): boolean =>
  programStatus === 'yururlukte' &&
  callStatusOn(call, today) === 'acik' &&
  opened(call, today) &&
  !ended(call, today);

interface InCatalogue {
  status: 'aktif' | 'arsiv';
}

/**
 * Archived entries are refused here only; `programCardState` gets no archive status, so its caller
 * has to pick a suitable call.
 */
export const callAcceptsApplications = (
  call: CallDates & InCatalogue,
  program: { programStatus: ProgramStatus } & InCatalogue,
  today: string,
): boolean =>
  call.status === 'aktif' && program.status === 'aktif' && isOpen(call, program.programStatus, today);

const closed = (tone: CardState['tone'], label: string, reason: string): CardState => ({
  openForApplication: false,
  tone,
  label,
  reason,
});

/** Whether a programme takes applications now; to be in the catalogue is not to have an open call. */
export function programCardState({
  programStatus,
  call,
  today,
}: {
  programStatus: ProgramStatus;
  call: CallDates | null;
  today: string;
}): CardState {
  // The programme's standing is judged before the call, so an open call can't make a closed
  // programme look open.
  if (programStatus === 'kaldirildi')
    return closed(
      'danger',
      'Kaldırıldı',
      'Program kaldırılmıştır; yeni başvuru alınmaz. Eski sözleşmelerin rapor, ödeme ve geri ödeme işlemleri sürer.',
    );
  if (programStatus === 'yeni_basvuruya_kapali')
    return closed(
      'neutral',
      'Yeni başvuruya kapalı',
      'Program yeni başvuruya kapalıdır. Eski sözleşmelerin rapor, ödeme ve geri ödeme işlemleri sürer.',
    );
  if (!call)
    return closed(
      'neutral',
      'Katalogda · açık çağrı kaydı yok',
      'Program katalogda yer alır; bu kayıt açık bir çağrı olduğu anlamına gelmez. Güncel çağrıyı resmî duyurudan kontrol edin.',
    );
  const callStatus = callStatusOn(call, today);
  const { closesOn } = call;
  if (isOpen(call, programStatus, today))
    return {
      openForApplication: true,
      tone: 'success',
      label: 'Çağrı açık',
      reason: closesOn
        ? `Çağrı kaynağa göre ${formatDate(closesOn)} tarihine kadar açık; başvuru öncesi resmî duyuruyu yeniden kontrol edin.`
        : 'Çağrı kaynağa göre açık, kapanış tarihi belirtilmemiş; başvuru öncesi resmî duyuruyu kontrol edin.',
    };
  // Covers an announced call whose day is unknown or still ahead, and one entered as open before
  // its opening day.
  if (callStatus === 'yaklasan' || (callStatus === 'acik' && !opened(call, today)))
    return closed('warning', 'Çağrı yaklaşıyor', 'Çağrı henüz açılmadı.');
  // A call still entered as open also lands here once its closing day has passed.
  return closed(
    'neutral',
    callStatus === 'sonuc_bekleniyor' ? 'Başvurular kapandı · sonuç bekleniyor' : 'Çağrı kapandı',
    'Bu çağrı için yeni başvuru yapılamaz.',
  );
}
