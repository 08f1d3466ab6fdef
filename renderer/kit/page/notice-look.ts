/*
 * Gives each tone of a notice its box colours, icon and icon colour. The `Record` type demands an
 * entry for every tone, so a new one must get its look here.
 */
import { InfoIcon, type LucideIcon, OctagonAlertIcon, TriangleAlertIcon } from 'lucide-react';

export type NoticeTone = 'info' | 'warning' | 'danger';

interface Look {
  box: string;
  icon: LucideIcon;
  iconClassName: string;
}

export const NOTICE_LOOK: Readonly<Record<NoticeTone, Look>> = {
  info: { box: 'border-info/30 bg-info-soft', icon: InfoIcon, iconClassName: 'text-info' },
  warning: {
    box: 'border-warning/35 bg-warning-soft',
    icon: TriangleAlertIcon,
    iconClassName: 'text-warning',
  },
  danger: { box: 'border-danger/35 bg-danger-soft', icon: OctagonAlertIcon, iconClassName: 'text-danger' },
};
