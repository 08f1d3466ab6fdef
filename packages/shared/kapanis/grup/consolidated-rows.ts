/*
 * Flattens a group's consolidated statement into table lines. Sections follow the order of
 * SECTION_KEYS, and each one's items keep their given order and precede its total. Nothing is
 * added up here: all figures, totals included, are taken from the input, and a section without
 * items still gets its total line.
 */
import type { ManagementConsolidated } from '../../contracts/kapanis/grup.ts';
import type { FigureDto } from '../../wire/figure-dto.ts';
import { SECTION_KEYS, SECTION_LABELS } from './layouts.ts';

/** A line of a group's table: each company's amount beside that of all. */
export interface GroupLine {
  /**
   * The row's own key for an item, the section's key for a total.
   */
  key: string;
  label: string;
  level: number;
  isTotal: boolean;
  /**
   * Kept in the order of the input, so the table's company columns must follow that same order.
   */
  perCompany: readonly (FigureDto | null)[];
  consolidated: FigureDto;
}

/** Each section's items, then its total. */
export const consolidatedRows = ({ rows, totals }: ManagementConsolidated): GroupLine[] =>
  SECTION_KEYS.flatMap((section) => [
    ...rows
      .filter((row) => row.section === section)
      .map(({ key, label, values, total }) => ({
        key,
        label,
        level: 1,
        isTotal: false,
        perCompany: values,
        consolidated: total.figure,
      })),
    {
      key: section,
      label: SECTION_LABELS[section],
      level: 0,
      isTotal: true,
      perCompany: totals[section].perCompany.map(({ figure }) => figure),
      consolidated: totals[section].total.figure,
    },
  ]);
