// What an owner pays himself, his wife or young children as a wage lowers no profit, but the employer's part of the premiums for it
// does, and the tax that was withheld is owed all the same (GVK md. 40/2, 41/2 and 94).
import { decimalToMinor } from '../../../../money/minor.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { partWithin } from '../doubts.ts';
import { numberIn } from '../headings/cells.ts';
import type { ImportedEntry } from '../imported-rows.ts';
import type { BookList } from '../list/book-list.ts';
import { grossWageIn } from './gross-wage.ts';
import { grossOfNet, netWageIn } from './net-wages.ts';
import { payrollIn } from './payroll-list.ts';

const SHARE = 'SGK işveren payı';

/** The wages that a payroll's user leaves out as his family's, each as it counts: where the list tells the gross wage, two entries. */
export function familysWages(list: BookList, leftOut: readonly ImportedEntry[]): ImportedEntry[] {
  const rows = list.given ?? list.rows;
  const payroll = leftOut.length ? payrollIn(rows) : null;
  if (!payroll?.isOfStaff) return [];
  const wage = grossWageIn(payroll);
  const net = wage ? null : netWageIn(payroll);
  const proven = net ? grossOfNet(payroll, net) : [];
  return leftOut.flatMap((entry) => {
    const row = rows[entry.rowNo - 1] ?? [];
    const gross = wage
      ? [wage.column, ...wage.besides].reduce((sum, column) => sum + decimalToMinor(numberIn(row, column)), 0)
      : (proven[payroll.below.indexOf(row)]?.gross ?? 0);
    const share = entry.amountMinor - gross;
    return gross > 0 && share >= 0
      ? [
          {
            ...entry,
            part: partWithin(entry, 1),
            kind: 'kkeg' as const,
            expenseCategory: null,
            description: 'Brüt ücret, işletme sahibinin ailesi',
            amountMinor: gross,
          },
          ...(share
            ? [
                {
                  ...entry,
                  part: partWithin(entry, 2),
                  expenseCategory: 'sgk' as const,
                  counterparty: null,
                  description: SHARE,
                  amountMinor: share,
                  withholdingMinor: 0,
                },
              ]
            : []),
        ]
      : [];
  });
}

const isShareOf = ({ description }: ImportedEntry): boolean => description === SHARE;

/** Tells what became of them. */
export function ofFamilysWages(entries: readonly ImportedEntry[]): string[] {
  const sumOf = (isShare: boolean) =>
    formatMoneyMinor(
      entries
        .filter((entry) => isShareOf(entry) === isShare)
        .reduce((sum, { amountMinor }) => sum + amountMinor, 0),
    );
  return entries.length
    ? [
        `Almadığınız aile ücretinin kendisi (${sumOf(false)}) kanunen kabul edilmeyen gider${entries.some(isShareOf) ? `, SGK işveren payı (${sumOf(true)}) gider` : ''} yazılır (GVK md. 40 ve 41).`,
      ]
    : [];
}
