/*
 * Holds what the parts of the cash plan must agree on: its length, its thresholds, its default
 * options, and the categories with their labels and directions. The order of PLAN_CATEGORIES is
 * the order of display, and the category type is derived from that list. Small helpers name
 * currencies, series and weeks, so that the same thing is called the same everywhere they are
 * used.
 */
import { addDays } from '../dates/iso-date.ts';
import { defined } from '../money/defined.ts';
import type { CashflowKind } from '../nakit/records/statuses.ts';
import { BALANCE_MAX_AGE_DAYS } from '../nakit/thresholds.ts';
import { formatDateTR } from '../text/dates.ts';

const VALID_FROM = '2026-01-01';

export const PLAN_WEEK_COUNT = 13;
export const PLAN_WEEK_DAYS = 7;

/**
 * The starting day is itself the first day, hence the −1: 13 × 7 − 1 = 90 days later is the last
 * day of week 13.
 */
export const planEndDate = (asOf: string): string => addDays(asOf, PLAN_WEEK_COUNT * PLAN_WEEK_DAYS - 1);

/** The plan and the daily forecast start from the same balances. */
export const PLAN_BALANCE_ALERT_DAYS = BALANCE_MAX_AGE_DAYS;

export const TAX_COVER_WINDOW_DAYS = defined(
  3,
  'Hafta sonuna ya da tatile gelen vergi birkaç gün önce veya sonra ödenir; bu aralıktaki vergi ödemesi o son günü karşılar.',
  VALID_FROM,
);

export const UNPAID_TAX_TOLD_DAYS = defined(
  31,
  'Son günü bir aydan önce geçen verginin ödemesi çoğu kez yapılmış, yalnız kaydedilmemiştir.',
  VALID_FROM,
);

export const FIRST_NEGATIVE_WEEK_ALERT_WEEKS = defined(
  8,
  'Sekiz haftadan uzak bir açık, henüz girilmemiş tahsilatlarla çoğu kez kapanır.',
  VALID_FROM,
);

export const CRITICAL_NEGATIVE_WEEK = defined(
  2,
  'İki hafta içindeki açık için yeni kredi ya da limit artışı yetişmeyebilir.',
  VALID_FROM,
);

export const UNMATCHED_LINES_ALERT_COUNT = defined(
  10,
  'Her ekstrede karşılığı olmayan birkaç masraf satırı bulunur.',
  VALID_FROM,
);

export interface PlanOptions {
  includeProbable: boolean;
  includeFinancing: boolean;
  includeTaxCalendar: boolean;
}

/**
 * By default probable collections count and the tax calendar is read, while estimated interest and
 * commission stay out.
 */
export const DEFAULT_PLAN_OPTIONS: Readonly<PlanOptions> = {
  includeProbable: true,
  includeFinancing: false,
  includeTaxCalendar: true,
};

/** In the order in which a plan shows them. */
export const PLAN_CATEGORIES = [
  'taksit',
  'urun_vade',
  'gecikmis',
  'yazilan_cek',
  'borc_senedi',
  'manuel',
  'vergi',
  'diger',
  'vergi_takvimi',
  'faiz_komisyon',
  'kredi_taksidi',
  'alinan_cek',
  'tahsilat',
  'tahsilat_sozu',
  'kredi_kullanimi',
] as const;
/**
 * A category added to the list must also get a label and a direction, since both records below are
 * typed to have every category as a key.
 */
export type PlanCategory = (typeof PLAN_CATEGORIES)[number];

export const PLAN_CATEGORY_LABELS: Readonly<Record<PlanCategory, string>> = {
  taksit: 'Kredi taksitleri',
  urun_vade: 'Ürün vadeleri',
  gecikmis: 'Vadesi geçmiş ödemeler',
  yazilan_cek: 'Yazılan çekler',
  borc_senedi: 'Borç senetleri',
  manuel: 'Planlı ödemeler',
  vergi: 'Vergi ödemeleri',
  diger: 'Diğer ödemeler',
  vergi_takvimi: 'Vergi takvimi (ödemesi planlanmamış)',
  faiz_komisyon: 'Faiz ve komisyon tahmini',
  kredi_taksidi: 'Yeni kredi taksitleri',
  alinan_cek: 'Alınan çekler',
  tahsilat: 'Beklenen tahsilatlar',
  tahsilat_sozu: 'Tahsilat sözleri',
  kredi_kullanimi: 'Yeni kredi kullanımı',
};

/**
 * Decides which categories get a payment row in the matrix. Drawing a new loan counts as money
 * coming in, its instalments as money going out.
 */
export const PLAN_CATEGORY_DIRECTION: Readonly<Record<PlanCategory, CashflowKind>> = {
  taksit: 'odeme',
  urun_vade: 'odeme',
  gecikmis: 'odeme',
  yazilan_cek: 'odeme',
  borc_senedi: 'odeme',
  manuel: 'odeme',
  vergi: 'odeme',
  diger: 'odeme',
  vergi_takvimi: 'odeme',
  faiz_komisyon: 'odeme',
  kredi_taksidi: 'odeme',
  alinan_cek: 'tahsilat',
  tahsilat: 'tahsilat',
  tahsilat_sozu: 'tahsilat',
  kredi_kullanimi: 'tahsilat',
};

/**
 * Keeps the order in which the categories are given. It asks for nothing but `categories`, so any
 * object with such a list will do.
 */
export const paymentCategoriesOf = ({
  categories,
}: {
  categories: readonly PlanCategory[];
}): PlanCategory[] => categories.filter((category) => PLAN_CATEGORY_DIRECTION[category] === 'odeme');

/** "bilinmiyor": no negative week was found, but some week can't be judged. */
export const NEGATIVE_STATUSES = ['var', 'yok', 'bilinmiyor'] as const;
export type NegativeStatus = (typeof NEGATIVE_STATUSES)[number];

/**
 * Only the lira has a name of its own here; any other code is shown as it is.
 */
export const planCurrencyName = (currency: string): string => (currency === 'TRY' ? 'TL' : currency);

/**
 * `converted` is looked at first, so that the sum in lira isn't mistaken for the series of the
 * lira accounts, which is called "TL".
 */
export const seriesName = ({ currency, converted }: { currency: string; converted: boolean }): string =>
  converted ? 'TL karşılığı' : planCurrencyName(currency);

/** The series of each currency, then their sum in lira. */
export const seriesOf = <Series>(plan: {
  currencies: readonly Series[];
  /**
   * Null when there is no sum; then the currencies stand alone. The result is a new array in
   * either case, so changing it leaves the plan as it was.
   */
  tryEquivalent: Series | null;
}): Series[] => (plan.tryEquivalent ? [...plan.currencies, plan.tryEquivalent] : [...plan.currencies]);

export interface PlanWeekRange {
  index: number;
  /**
   * Both days belong to the week, as in the example of weekDatesSuffix.
   */
  start: string;
  end: string;
}

export const weekDates = ({ start, end }: Pick<PlanWeekRange, 'start' | 'end'>): string =>
  `${formatDateTR(start)} – ${formatDateTR(end)}`;

/** " (15.01.2026 – 21.01.2026)" behind a week's number. */
export const weekDatesSuffix = (week: PlanWeekRange | undefined): string =>
  week ? ` (${weekDates(week)})` : '';
