import { defined } from '../money/defined.ts';

/** The first month for which no Form Ba or Bs is filed. */
export const BABS_REMOVED_FROM_PERIOD = defined(
  '2024-09',
  '565 Sıra No.lu VUK Genel Tebliği (RG 25.09.2024/32673): Form Ba ve Form Bs bildirimi Eylül 2024 döneminden itibaren kaldırıldı.',
  '2024-10-01',
);
