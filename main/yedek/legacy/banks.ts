import { z } from 'zod';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { banks } from '../../db/schema/index.ts';
import type { LegacyImporter } from './importer.ts';

const bank = z.object({ id: z.string().min(1), title: z.string().trim().min(1) });

/** A bank of the same name is the same bank. */
export const legacyBanks: LegacyImporter = {
  table: 'records',
  kind: 'bank',
  label: 'Banka',
  importRow(row, { repo, reason, bankIds }) {
    const { id, title: name } = bank.parse(row);
    const known = repo.db
      .select({ id: banks.id, name: banks.name, shortName: banks.shortName })
      .from(banks)
      .all()
      .find((other) =>
        [other.name, other.shortName].some((text) => normalizeForSearch(text) === normalizeForSearch(name)),
      );
    bankIds.set(id, (known ?? saveWithHistory(banks, { name, shortName: name }, repo, reason)).id);
    return known ? 'existing' : 'created';
  },
};
