// In which months a company was there, and where its founding day is entered.
import { monthOf } from '../../dates/months.ts';
import { UNKNOWN_END } from './company-life.ts';

/** Where a user says on which day a company was founded. */
export const FOUNDING_DAY_PLACE = 'Denetim riski > GİB > Veri girişi sekmesindeki şirket profiline';

/** Whether the company was there in a month: of the others nothing is awaited. */
export const isOfCompany = (
  { beganOn, endedOn }: { beganOn: string | null; endedOn: string | null },
  month: string,
): boolean =>
  month >= monthOf(beganOn ?? month) && (endedOn === UNKNOWN_END || month <= monthOf(endedOn ?? month));
