// When a company's return of provisional tax is due on another day than the calendar's.
import { CALENDAR_YEARS, type TaxQuarter } from './fiscal-year.ts';

/** A return of provisional tax is due after a quarter of the company's own year; none where that is the calendar's. */
export const ownQuarterDay = ({ label, dueDate }: TaxQuarter): string | null =>
  dueDate === CALENDAR_YEARS.taxQuarterNamed(label)?.dueDate ? null : dueDate;
