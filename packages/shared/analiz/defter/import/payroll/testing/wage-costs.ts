import type { DutyRules } from '../taxes-paid.ts';

/** What the law asked for in a month of 2026. */
export const RULES_OF_2026: DutyRules = {
  wageShare: 0.00759,
  leastWageMinor: 33_030_00,
  isWageRaised: false,
  employerShares: [0.2175, 0.2375, 0.1875],
  employeeShare: 0.15,
  dailySupportMinor: 42_33,
  daysOfMonth: 30,
  returnMinor: 939_70,
  vatReturnMinor: 791_00,
  areReturnsRaised: false,
};

/** A cost of the book, as a list or a typed entry tells it. */
export const costEntry = (entryDate: string, description: string, amountMinor: number) => ({
  entryDate,
  kind: 'gider' as const,
  description,
  amountMinor,
  vatMinor: 0,
  vatRate: '0',
  documentNo: null,
  counterparty: null,
  documentType: 'diger' as const,
  vatWithheldMinor: 0,
  withholdingMinor: 0,
});
