/*
 * Matches the former program's banks with those here and creates the ones that are missing. Each
 * row ends as an entry in the run's map from legacy bank id to bank id, whether its bank was
 * chosen by hand, found by name or newly made.
 */
import { z } from 'zod';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { banks } from '../../db/schema/index.ts';
import type { LegacyImporter } from './importer.ts';

export const legacyBank = z.object({ id: z.string().min(1), title: z.string().trim().min(1) });

const knownBanks = (db: Db) =>
  db.select({ id: banks.id, name: banks.name, shortName: banks.shortName }).from(banks).all();

/** A bank of the same name is the same bank. */
export const bankNamed = (db: Db, name: string) =>
  knownBanks(db).find((other) =>
    [other.name, other.shortName].some((text) => normalizeForSearch(text) === normalizeForSearch(name)),
  );

export const legacyBanks: LegacyImporter = {
  table: 'records',
  kind: 'bank',
  label: 'Banka',
  importRow(row, { repo, reason, bankIds, chosenBanks, lastVersionOf, maps }) {
    const { id, title: name } = legacyBank.parse(row);
    const chosenId = chosenBanks[id];
    // A choice made for this legacy id goes before the name. If the chosen bank doesn't exist, the
    // row fails instead of falling back to a bank of the same name.
    const known = chosenId
      ? knownBanks(repo.db).find((bank) => bank.id === chosenId)
      : bankNamed(repo.db, name);
    if (chosenId && !known) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Seçilen banka'));
    const createVersion = lastVersionOf(id) + 1;
    const bank = known ?? saveWithHistory(banks, { name, shortName: name }, repo, reason, { createVersion });
    bankIds.set(id, bank.id);
    maps('Banka', name, bank.name);
    return known ? 'existing' : 'created';
  },
};
