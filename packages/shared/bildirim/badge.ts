/** Classes of notifications, the most urgent first. */
export const NOTIFICATION_KLASSES = ['sistem', 'kritik', 'uyari', 'bilgi'] as const;
export type NotificationKlass = (typeof NOTIFICATION_KLASSES)[number];

export const NOTIFICATION_KLASS_LABELS: Readonly<Record<NotificationKlass, string>> = {
  sistem: 'Sistem',
  kritik: 'Kritik',
  uyari: 'Uyarı',
  bilgi: 'Bilgi',
};

interface BadgeItem {
  status: 'acik' | 'okundu' | 'kapandi';
  klass: NotificationKlass;
  suggestion: boolean;
  pinned: boolean;
}

export interface NotificationBadge {
  /** Unread notifications; suggestions don't count. */
  count: number;
  /** The most urgent class among them. */
  klass: NotificationKlass | null;
  pinnedSystem: number;
}

/** What the bell shows. */
export function notificationBadge(items: readonly BadgeItem[]): NotificationBadge {
  const unread = items.filter((item) => !item.suggestion && item.status === 'acik');
  return {
    count: unread.length,
    klass: NOTIFICATION_KLASSES.find((klass) => unread.some((item) => item.klass === klass)) ?? null,
    pinnedSystem: items.filter((item) => item.pinned && item.klass === 'sistem' && item.status !== 'kapandi')
      .length,
  };
}
