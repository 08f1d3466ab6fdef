import { NOTIFICATION_KLASS_LABELS, type NotificationKlass } from '#shared/bildirim/badge.ts';

/** What the bell says to those who don't see its badge. */
export function bellLabel(count: number, klass: NotificationKlass | null, pinnedSystem: number): string {
  const parts = [
    count ? `${count} okunmamış bildirim` : 'okunmamış bildirim yok',
    klass && count > 0 && `en yüksek sınıf: ${NOTIFICATION_KLASS_LABELS[klass]}`,
    pinnedSystem > 0 && `${pinnedSystem} çözülmemiş sistem bildirimi`,
  ];
  return `Bildirimler: ${parts.filter(Boolean).join(', ')}`;
}
