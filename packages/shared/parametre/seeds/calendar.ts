/*
 * Holds the built-in tax calendar as rules and unfolds them into dated rows. expandTaxCalendar
 * takes each listed year and the one after the last, drops rules that don't apply yet, and asks
 * deadlinesOf for the days; in that extra year just the yearly rules run. A rule's siklik decides
 * how many rows it gives and how its period is named. Each day is clamped to its month before
 * due-day.ts may move it. With 2025 to 2027 listed, 2028 gives yearly rows for tax year 2027 but
 * no monthly ones.
 */
import { movedDueDate, movedDueDateIfKnown } from '../../dates/due-day.ts';
import { isoFromUtcMs } from '../../dates/iso-date.ts';
import { formatMonth } from '../../text/dates.ts';
import { BUILT_IN_VERSION } from './version.ts';

/** The tax types of the built-in calendar's rows. */
export const TAKVIM_VERGI_TURLERI = {
  kdv: 'KDV',
  kdv2: 'KDV 2',
  muhtasar: 'Muhtasar',
  damga: 'Damga vergisi',
  konaklama: 'Konaklama vergisi',
  sgk: 'SGK primi',
  gecici: 'Geçici vergi',
  gelir: 'Gelir vergisi',
  kurumlar: 'Kurumlar vergisi',
  mtv: 'Motorlu taşıtlar vergisi',
  emlak: 'Emlak vergisi',
} as const;

/**
 * A union on siklik: the shared fields describe the duty, and each variant carries the fields that
 * deadlinesOf reads in its own branch. A new variant needs a branch there as well.
 */
export type CalendarRule = {
  vergiTuru: string;
  baslik: string;
  dayanak: string;
  not: string | null;
  /** The first year in which it falls due, for a duty that is younger than the calendar. */
  ilkYil?: number;
} & (
  | {
      siklik: 'aylik';
      gun: number /** How many months the period lies before the due month. */;
      /**
       * Left out, it counts as 1: the return due in March is for February. With 0 the period would
       * be the due month itself.
       */
      ayFarki?: number;
    }
  | { siklik: 'donemli'; donemler: readonly { ay: number; gun: number; etiket: string }[] }
  | { siklik: 'yillik'; ay: number; gun: number /** The tax year less the due year. */; donemFarki: number }
);

export interface SeedCalendar {
  paketSurumu: string;
  /**
   * Needs at least one year, since Math.max of an empty list is -Infinity and the extra year would
   * be no real year.
   */
  yillar: readonly number[];
  kurallar: readonly CalendarRule[];
}

/**
 * Stands for the last day of whichever month it is used in; lastDayOf cuts it to 30 April or 28
 * February.
 */
const MONTH_END = 31;
const EXTENSION_NOTE = 'Mali tatil ve tek seferlik uzatmalar işlenmemiştir.';
const CHECK_NOTE = `Günü resmî kaynaktan doğrulayın. ${EXTENSION_NOTE}`;

/**
 * Short name for the rows below; two rules may share one tax type, as the two for T.gecici do.
 */
const T = TAKVIM_VERGI_TURLERI;

/**
 * The fourth advance tax period is a yearly rule of its own, because a "donemli" period is named
 * after the due year, while this one falls due in the year after. Its ilkYil of 2026 makes tax
 * year 2025 the first. Tax type and periodLabel together don't identify a row: both income tax
 * instalments due in 2026 carry 2025, and just day and title tell them apart.
 */
export const SEED_CALENDAR: SeedCalendar = {
  paketSurumu: BUILT_IN_VERSION,
  yillar: [2025, 2026, 2027],
  kurallar: [
    {
      vergiTuru: T.kdv,
      baslik: 'KDV Beyannamesi ve ödemesi',
      dayanak: 'KDVK md. 41 ve 46; 149 sayılı VUK Sirküleri',
      not: EXTENSION_NOTE,
      siklik: 'aylik',
      gun: 28,
    },
    {
      vergiTuru: T.kdv2,
      baslik: '2 No.lu KDV Beyannamesi ve ödemesi',
      dayanak: 'KDVK md. 41 ve 46; 164 sayılı VUK Sirküleri',
      not: EXTENSION_NOTE,
      siklik: 'aylik',
      gun: 25,
    },
    {
      vergiTuru: T.muhtasar,
      baslik: 'Muhtasar ve Prim Hizmet Beyannamesi ve vergi ödemesi',
      dayanak: 'GVK md. 98, 98/A ve 119',
      not: EXTENSION_NOTE,
      siklik: 'aylik',
      gun: 26,
    },
    {
      vergiTuru: T.damga,
      baslik: 'Damga Vergisi Beyannamesi ve ödemesi',
      dayanak: 'DVK md. 22',
      not: CHECK_NOTE,
      siklik: 'aylik',
      gun: 26,
    },
    {
      vergiTuru: T.konaklama,
      baslik: 'Konaklama Vergisi Beyannamesi ve ödemesi',
      dayanak: '6802 sayılı Kanun md. 34',
      not: EXTENSION_NOTE,
      siklik: 'aylik',
      gun: 26,
    },
    {
      vergiTuru: T.sgk,
      baslik: 'SGK primlerinin ödenmesi',
      dayanak: '5510 sayılı Kanun md. 88',
      not: CHECK_NOTE,
      siklik: 'aylik',
      gun: MONTH_END,
    },
    {
      vergiTuru: T.gecici,
      baslik: 'Geçici Vergi Beyannamesi ve ödemesi',
      dayanak: 'GVK mükerrer md. 120; KVK md. 32/2',
      not: EXTENSION_NOTE,
      siklik: 'donemli',
      donemler: [
        { ay: 5, gun: 17, etiket: 'Ç1' },
        { ay: 8, gun: 17, etiket: 'Ç2' },
        { ay: 11, gun: 17, etiket: 'Ç3' },
      ],
    },
    {
      vergiTuru: T.gecici,
      baslik: 'Geçici Vergi Beyannamesi ve ödemesi (4. dönem)',
      dayanak: 'GVK mükerrer md. 120; 7566 sayılı Kanun md. 2',
      not: EXTENSION_NOTE,
      ilkYil: 2026,
      siklik: 'yillik',
      ay: 2,
      gun: 17,
      donemFarki: -1,
    },
    {
      vergiTuru: T.gelir,
      baslik: 'Yıllık Gelir Vergisi Beyannamesi ve 1. taksit',
      dayanak: 'GVK md. 92 ve 117',
      not: CHECK_NOTE,
      siklik: 'yillik',
      ay: 3,
      gun: 31,
      donemFarki: -1,
    },
    {
      vergiTuru: T.gelir,
      baslik: 'Gelir vergisi 2. taksit',
      dayanak: 'GVK md. 117',
      not: CHECK_NOTE,
      siklik: 'yillik',
      ay: 7,
      gun: 31,
      donemFarki: -1,
    },
    {
      vergiTuru: T.kurumlar,
      baslik: 'Kurumlar Vergisi Beyannamesi ve ödemesi',
      dayanak: 'KVK md. 14 ve 21',
      not: CHECK_NOTE,
      siklik: 'yillik',
      ay: 4,
      gun: 30,
      donemFarki: -1,
    },
    {
      vergiTuru: T.mtv,
      baslik: 'Motorlu taşıtlar vergisi ödemesi',
      dayanak: '197 sayılı Kanun md. 9',
      not: EXTENSION_NOTE,
      siklik: 'donemli',
      donemler: [
        { ay: 1, gun: MONTH_END, etiket: '1. taksit' },
        { ay: 7, gun: MONTH_END, etiket: '2. taksit' },
      ],
    },
    {
      vergiTuru: T.emlak,
      baslik: 'Emlak vergisi ödemesi',
      dayanak: '1319 sayılı Kanun md. 30',
      not: CHECK_NOTE,
      siklik: 'donemli',
      donemler: [
        { ay: 5, gun: MONTH_END, etiket: '1. taksit' },
        { ay: 11, gun: MONTH_END, etiket: '2. taksit' },
      ],
    },
  ],
};

/** A day past the month's end is its last day. */
const lastDayOf = (year: number, month: number, day: number) =>
  isoFromUtcMs(Math.min(Date.UTC(year, month - 1, day), Date.UTC(year, month, 0)));
/**
 * Clamps first, so that the move starts from a day that exists in the month.
 */
const dueDateOf = (year: number, month: number, day: number) => movedDueDate(lastDayOf(year, month, day));

function deadlinesOf(
  rule: CalendarRule,
  year: number,
): { dueDate: string; period: string; periodLabel: string }[] {
  // Has no default, so under strict null checks a new siklik without a case fails to compile.
  switch (rule.siklik) {
    case 'aylik':
      return Array.from({ length: 12 }, (_, index) => {
        // Date.UTC takes a negative month as one of the year before: for 2026, index 0 less 1
        // gives 2025-12, the period that falls due in January 2026.
        const periodLabel = isoFromUtcMs(Date.UTC(year, index - (rule.ayFarki ?? 1), 1)).slice(0, 7);
        return {
          dueDate: dueDateOf(year, index + 1, rule.gun),
          period: `${formatMonth(periodLabel)} dönemi`,
          periodLabel,
        };
      });
    case 'donemli':
      // The label joins the due year and etiket, such as "2026-Ç1", so these periods must belong
      // to the year in which they fall due.
      return rule.donemler.map(({ ay, gun, etiket }) => ({
        dueDate: dueDateOf(year, ay, gun),
        period: `${year} ${etiket}`,
        periodLabel: `${year}-${etiket}`,
      }));
    case 'yillik': {
      const taxYear = String(year + rule.donemFarki);
      // Kept apart from the moved day because it is the fallback: when movedDueDateIfKnown gives
      // no day, the row keeps the unmoved one instead of being lost.
      const lastDay = lastDayOf(year, rule.ay, rule.gun);
      return [
        {
          dueDate: movedDueDateIfKnown(lastDay) ?? lastDay,
          period: `${taxYear} yılı`,
          periodLabel: taxYear,
        },
      ];
    }
  }
}

/**
 * The yearly returns of the last year are in the calendar, too, though most fall due after it: a company that ends within that
 * year, or closes its books before December, files them earlier.
 */
export const expandTaxCalendar = ({ paketSurumu, yillar, kurallar }: SeedCalendar) =>
  [...yillar, Math.max(...yillar) + 1].flatMap((year) =>
    kurallar
      .filter(({ siklik, ilkYil = year }) => ilkYil <= year && (siklik === 'yillik' || yillar.includes(year)))
      .flatMap((rule) =>
        deadlinesOf(rule, year).map(({ dueDate, period, periodLabel }) => ({
          dueDate,
          title: `${rule.baslik} · ${period}`,
          taxType: rule.vergiTuru,
          periodLabel,
          source: 'paket' as const,
          packageVersion: paketSurumu,
          basis: rule.dayanak,
          note: rule.not,
          fetchedAt: null,
        })),
      ),
  );
