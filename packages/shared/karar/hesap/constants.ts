/*
 * Holds the limits, choices and fixed texts that the calculators share. Those passed through
 * defined carry a reason and a start date and are read through their value field; the two at the
 * end are plain constants.
 */
import { defined } from '../../money/defined.ts';

const SINCE = '2000-01-01';

/**
 * A monthly plan over thirty years has 360 rows, which leaves 40 to spare.
 */
export const HESAP_MAX_TABLE_ROWS = defined(400, 'Otuz yıllık aylık bir plan seyreltilmeden sığar.', SINCE);
export const HESAP_MAX_PERIODS = defined(600, 'Elli yıl boyunca aylık dönem.', SINCE);
/**
 * One flow at the start and 10 × 12 after it.
 */
export const HESAP_MAX_FLOWS = defined(121, 'Başlangıç ve on yıl boyunca aylık akış.', SINCE);
export const HESAP_MAX_DAYS = defined(36_500, 'Yüz yıl; yazım hatalarını eler.', SINCE);
export const ANNUALIZATION_DAYS = defined(365, 'Getiriler takvim yılına göre yıllıklandırılır.', SINCE);
export const FX_HISTORY_DAYS = defined(30, 'Parite geçmişi varsayılan olarak son bir ayı gösterir.', SINCE);
export const FX_MAX_HISTORY_DAYS = defined(365, 'Parite geçmişi en çok bir yılı gösterir.', SINCE);
/**
 * Times per year that interest is added. The input schema accepts only these numbers, so taking
 * one out makes requests that use it fail.
 */
export const COMPOUNDING_OPTIONS = defined<readonly number[]>(
  [1, 2, 4, 12, 365],
  'Yıllık, altı aylık, üç aylık, aylık ve günlük faiz işletme.',
  SINCE,
);

/** Terms above the first number up to the second. Six months have 181 to 184 days, so the days of neighbours overlap. */
export const DEPOSIT_STOPAJ_CODES = defined(
  [
    { bucket: 'tl_6ay', code: 'STOPAJ_MEVDUAT_TL_6AY', label: 'TL, 6 aya kadar', ay: [0, 6], gun: [0, 184] },
    {
      bucket: 'tl_1yil',
      code: 'STOPAJ_MEVDUAT_TL_1YIL',
      label: 'TL, 1 yıla kadar',
      ay: [6, 12],
      gun: [181, 366],
    },
    {
      bucket: 'tl_uzun',
      code: 'STOPAJ_MEVDUAT_TL_UZUN',
      label: 'TL, 1 yıldan uzun',
      ay: [12, Infinity],
      gun: [365, Infinity],
    },
    { bucket: 'doviz', code: 'STOPAJ_MEVDUAT_DOVIZ', label: 'Döviz mevduatı', ay: null, gun: null },
  ],
  'GVK geçici md. 67; oranlar yasal parametre defterinden okunur.',
  SINCE,
);

export const HESAP_DISCLAIMER = defined(
  'Bu hesap, girilen değerlere ve parametre defterine dayanan bir karar destek hesabıdır; banka teklifi, yatırım tavsiyesi veya hukuki görüş yerine geçmez.',
  'Her hesap sonucunda gösterilir.',
  SINCE,
);

export const MONTHS_IN_YEAR = 12;
/**
 * The keys are what requests carry as the unit, the values what the user reads.
 */
export const TERM_UNIT_LABELS = { gun: 'gün', ay: 'ay', yil: 'yıl' } as const;
