/*
 * Turns the former transfers between companies into debts within the group. The row's payload is
 * parsed, both companies are resolved through the run, and the debt is saved under an id derived
 * from the entry's own, so a repeated import finds it again.
 */
import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import { intercompanyEntries } from '../../db/schema/index.ts';
import { entry, joined, lira, textOrNone } from './fields.ts';
import type { LegacyImporter } from './importer.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

const transferEntry = entry(
  z.object({
    toCompany: z.string(),
    amount: lira,
    reference: textOrNone,
    bookedTry: lira.nullish(),
    includedBoth: z.boolean(),
  }),
);

/** Whoever sent the money is owed it. */
export const legacyTransfers: LegacyImporter = {
  table: 'finance_entries',
  kind: 'transfer',
  label: 'Grup içi alacak',
  importRow(row, run) {
    const { id, company, currency, date, title, note, status, data } = transferEntry.parse(row.payload);
    // The entry's own company becomes the creditor. Two different names may be mapped to one
    // company here, which would then owe itself, so such a row is refused.
    const [creditorCompanyId, debtorCompanyId] = [run.companyIdOf(company), run.companyIdOf(data.toCompany)];
    if (creditorCompanyId === debtorCompanyId)
      throw new ZvError('DOGRULAMA', 'Alacaklı ile borçlu aynı şirkete aktarıldığı için aktarılmadı.');
    // A missing status counts as active when the entry is parsed; any word other than 'active'
    // archives the debt. The title has no field and opens the note.
    const debt = {
      creditorCompanyId,
      debtorCompanyId,
      entryDate: date,
      currency,
      amountMinor: data.amount,
      reference: data.reference,
      inBothSheets: data.includedBoth,
      bookValueMinor: data.bookedTry ?? null,
      note: joined([title, note]),
      status: status === 'active' ? ('aktif' as const) : ('arsiv' as const),
    };
    return saveLegacyRecord(intercompanyEntries, idOfLegacyRecord('intercompany_entries', id), debt, run);
  },
};
