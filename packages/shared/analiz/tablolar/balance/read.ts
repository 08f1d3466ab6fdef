/*
 * Reads sections, their totals and group amounts from a finished balance sheet. An absent section
 * is undefined from the lookup but zero in the amounts.
 */
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { Section } from '../chart/sections.ts';
import { sumOf } from '../lines/sums.ts';
import type { BalanceSheet } from './balance-sheet.ts';

export const sectionOf = (sheet: BalanceSheet, section: Section) =>
  sheet.sections.find((part) => part.section === section);

/**
 * Zero stands for an absent section too; use `sectionOf` where the difference matters.
 */
export const sectionTotal = (sheet: BalanceSheet, section: Section): Decimal =>
  sectionOf(sheet, section)?.total ?? ZERO;

/** The whole amount of a group, a derived period result included. */
export const groupAmount = (sheet: BalanceSheet, section: Section, groupCode: string): Decimal =>
  sumOf(
    sectionOf(sheet, section)?.groups.filter((group) => group.groupCode === groupCode) ?? [],
    ({ amount }) => amount,
  );
