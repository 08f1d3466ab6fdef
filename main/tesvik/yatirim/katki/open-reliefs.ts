/*
 * Finds reliefs that a company's records point to but that can't yet be taken off its corporate
 * tax, and words the reason for each in Turkish, with null where there is nothing to tell.
 * Research and technopark reliefs are judged here from stored periods, expenses, revenues and
 * files. The other three come from their own modules, which get the same year and the same
 * optional end.
 */
import { atOnce } from '#shared/data/steps.ts';
import { ARGE_IND_DEDUCTION_LABELS } from '#shared/tesvik/arge/records.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { Db } from '../../../db/connection.ts';
import { namedFiscalYear } from '../../../db/stores/sirket/fiscal-years.ts';
import { hasDeductedExpenses } from '../../../db/stores/tesvik/arge/expenses.ts';
import { listArgeIndPeriods } from '../../../db/stores/tesvik/arge/records.ts';
import { listTgbRevenues } from '../../../db/stores/tesvik/teknokent/lines.ts';
import { storedAmounts } from '../../arge/stored-result.ts';
import { acikSermayeler } from '../../girisim/year-deduction.ts';
import { acikPatentler } from '../../girisim/year-exemption.ts';
import { acikHizmetler } from '../../ihracat/service-view.ts';
import { exemptIncomeWithin, filesWithin } from '../../teknokent/exemption/year-exemption.ts';

type Reliefs = Record<'arge' | 'teknokent' | 'patent' | 'hizmet' | 'yatirimci', string | null>;

/**
 * Why the corporate tax of a fiscal year, or of its part up to one of its days, can't be offered a relief of which the
 * records speak all the same.
 */
export function acikIndirimler(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  year: number,
  until?: string,
): Reliefs {
  const { startDate: from, endDate } = namedFiscalYear(db, companyId, year, periodId);
  // Only the end of the days looked at moves with until. The year's own endDate is still needed
  // and goes separately to filesWithin and exemptIncomeWithin.
  const to = until ?? endDate;
  const days = `${formatDateTR(from)} – ${formatDateTR(to)}`;
  const active = { companyIds: [companyId], statuses: ['aktif'] } as const;
  // A period has to end exactly on the last day looked at; a calculation that ends earlier or
  // later in the year doesn't answer for these days.
  const periods = listArgeIndPeriods(db, { ...active, year }).filter(({ periodTo }) => periodTo === to);
  // Two periods of the same kind are named once. Without periods the text is empty and counts as
  // false, which the conditions below rely on.
  const namesOf = (some: typeof periods) =>
    [...new Set(some.map(({ deductionKind }) => ARGE_IND_DEDUCTION_LABELS[deductionKind]))].join(' ve ');
  const open = namesOf(periods.filter(({ finalizedAt }) => !finalizedAt));
  /** Finalised before anybody knew the year's earnings. */
  const unused = namesOf(
    periods.filter((period) => storedAmounts(period, new Map())?.totalUsed.value === null),
  );
  const { files, leftAside } = filesWithin(db, companyId, { from, to }, endDate);
  const [ofMore] = leftAside;
  // Called only when no period is open, so those named in unused are finalised ones. It speaks
  // only if deducted expenses lie within the days, and tells a calculation without earnings from
  // one that doesn't exist.
  const arge = () =>
    hasDeductedExpenses(db, companyId, from, to)
      ? `${days} arasında indirime esas Ar-Ge ya da tasarım gideri var, ama ${unused ? `${unused} hesabında indirim öncesi kazanç yok; hesabı açıp kazancı yazın` : 'dönem hesabı yok'}; hesap kesinleşince indirim kazançtan düşülür.`
      : null;
  const teknokent = () => {
    // One revenue is enough to show that there is income, hence the limit of 1.
    if (!listTgbRevenues(db, { companyIds: [companyId], from, to, limit: 1 }).length) return null;
    // This comes before the exemption is asked for, since without a file there is nothing to work
    // it out from. The first file left aside, if there is one, changes the advice: its shared
    // expenses belong to a longer period.
    if (!files.length)
      return `${days} arasında teknokent projelerinin geliri var, ama ${ofMore ? `“${ofMore.title}” hesabı daha uzun bir dönemin ortak giderlerini içeriyor; bu günlerin kendi hesabı` : 'istisna hesabı yok; hesap'} açılınca istisna kazançtan düşülür.`;
    // Known already to whoever has asked for the exemption itself.
    const exempt = atOnce(exemptIncomeWithin(db, companyId, { from, to }, endDate));
    return exempt && !exempt.value ? `${days} teknokent istisnası hesaplanamadı. ${exempt.note ?? ''}` : null;
  };
  // An open period takes precedence: arge() is asked only when every period that ends on this day
  // is finalised, or none exists.
  return {
    arge: open ? `${days} ${open} hesabı kesinleştirilmedi; kesinleşince kazançtan düşülür.` : arge(),
    teknokent: teknokent(),
    patent: acikPatentler(db, { companyId, periodId }, year, until),
    hizmet: acikHizmetler(db, companyId, year, until),
    yatirimci: acikSermayeler(db, { companyId, periodId }, year, until),
  };
}
