/*
 * Checks the purge of a company on a filled test database, and the table order of the plan on a
 * small made-up schema. The database tests fill the tables of several companies, purge one within
 * a transaction and look at what is left. Where a whole snapshot is compared, it holds the delete
 * guards beside the rows, so a purge that loses a guard fails even if the right rows went.
 */
import { eq } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { fillEveryTable } from '../../testing/every-table.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testDatabase } from '../../testing/test-core.ts';
import { withTransaction } from '../connection.ts';
import { saveWithHistory } from '../history/save.ts';
import { type SchemaTable, schemaTables } from '../schema/description.ts';
import { ledgerBatches, recordHistory, uploadedFiles } from '../schema/index.ts';
import { getSetting, putSetting } from '../stores/settings.ts';
import { deleteGuardTriggers } from './delete-guards.ts';
import {
  buildPurgePlan,
  COMPANY_PURGE_KEY_TABLES,
  COMPANY_PURGE_TRAIL_TABLES,
  companyPurgePlan,
} from './plan.ts';
import { purgeCompany } from './purge-company.ts';
import { summarizeCompanyPurge } from './summary.ts';

const memberTables = companyPurgePlan().tables;

function purgeableBooks() {
  const database = testDatabase();
  const books = testBooks(database);
  const { db, repo } = books;
  /** Everything that belongs to any company, and the guards that protect it. */
  const contents = () => [
    ['companies', ...memberTables].map((table) => [
      table,
      db.statements.prepare(`SELECT * FROM "${table}" ORDER BY rowid`).all(),
    ]),
    deleteGuardTriggers(db, memberTables),
  ];
  // Summary and purge share one transaction, so the fingerprint is that of the rows about to go.
  // Version 1 fits a company that was not saved again after its creation; with another version
  // purgeCompany throws. The empty callback refuses nothing.
  const purge = (id: string) =>
    withTransaction(database, () => {
      const { fingerprint } = summarizeCompanyPurge(db, id);
      return purgeCompany(repo, { id, version: 1, fingerprint, reason: 'Devredildi' }, () => {});
    });
  return { ...books, contents, purge };
}

test('every table goes with its company; one that stays is named in plan.ts', () => {
  const schema = schemaTables();
  const others = schema
    .map(({ name }) => name)
    .filter((name) => !['companies', ...memberTables].includes(name));
  // A new table that the plan does not count as a company's fails here until one of the two sets
  // names it.
  expect(others).toEqual([...COMPANY_PURGE_KEY_TABLES, ...COMPANY_PURGE_TRAIL_TABLES].sort());
  const shared = schema.filter(({ name }) => COMPANY_PURGE_KEY_TABLES.has(name));
  // The suffix also catches prefixed columns. Rows with such a column would belong to a company
  // and yet stay behind.
  expect(shared.filter(({ columns }) => columns.some((column) => column.endsWith('company_id')))).toEqual([]);
});

test('children come before their parents, also in a circle', () => {
  const table = (name: string, ...parents: string[]): SchemaTable => ({
    name,
    columns: ['id', ...parents.map((parent) => `${parent}_ref`)],
    fks: parents.map((parent) => ({ columns: [`${parent}_ref`], parent, parentColumns: ['id'] })),
  });
  const { tables } = buildPurgePlan([
    table('a', 'companies', 'a'),
    table('b', 'a', 'c'),
    table('c', 'b'),
    table('d'),
  ]);
  // d has no path to companies and is left out. b and c name each other, so no order suits both;
  // deleting c first relies on the deferred foreign keys in purgeCompany.
  expect(tables).toEqual(['c', 'b', 'a']);
});

test('every row of the company goes, in every table, and none of another one', () => {
  const { db, repo, company, contents, purge } = purgeableBooks();
  fillEveryTable(db, company('BORA').id);
  const before = contents();
  const ada = company('ADA', 'arsiv');
  fillEveryTable(db, ada.id);
  putSetting(repo, `company.${ada.id}.renk`, 'mavi');

  const { deletedRows, summary } = purge(ada.id);
  // fillEveryTable gives a company one row in each member table. The row in companies goes through
  // removeRecord and is not counted.
  expect(deletedRows).toBe(memberTables.length);
  expect(summary.storedFiles).toHaveLength(1);
  expect(contents()).toEqual(before);
  expect(getSetting(db, `company.${ada.id}.renk`)).toBeUndefined();
  const history = db.select().from(recordHistory).where(eq(recordHistory.recordId, ada.id)).all();
  expect(history.map(({ action }) => action)).toEqual(['create', 'delete']);
});

test('what stays with another company loses its reference; a record that lives by one stops everything', () => {
  const { db, company, contents, purge } = purgeableBooks();
  const [ada, bora, can, deniz] = [
    company('ADA', 'arsiv'),
    company('BORA'),
    company('CAN', 'arsiv'),
    company('DENIZ', 'arsiv'),
  ];
  for (const { id } of [ada, bora, can, deniz]) fillEveryTable(db, id);
  // The filled rows carry their company's id as their own, so one id finds a company's row in
  // whichever table is named.
  const refer = (table: string, column: string, id: string) =>
    db.statements.prepare(`UPDATE "${table}" SET "${column}" = ? WHERE id = ?`).run(id, bora.id);
  refer('generated_reports', 'scheduled_report_id', ada.id);
  // Its schedule told of all companies then.
  db.statements.prepare('UPDATE generated_reports SET company_id = NULL WHERE id = ?').run(bora.id);
  purge(ada.id);
  expect(
    db.statements.prepare('SELECT scheduled_report_id FROM generated_reports WHERE id = ?').get(bora.id),
  ).toMatchObject({ scheduled_report_id: null });

  // An appraisal that belongs to no company was first tried out for the one that goes.
  refer('investment_cases', 'source_trial_id', can.id);
  db.statements.prepare('UPDATE investment_cases SET company_id = NULL WHERE id = ?').run(bora.id);
  purge(can.id);
  expect(
    db.statements.prepare('SELECT source_trial_id FROM investment_cases WHERE id = ?').get(bora.id),
  ).toMatchObject({ source_trial_id: null });

  // BORA's payment stays and names a product that goes. Unlike the two references above, this one
  // can't simply be emptied.
  refer('payments', 'product_id', deniz.id);
  const before = contents();
  expect(() => purge(deniz.id)).toThrow('constraint failed');
  // The error undoes the whole transaction, so DENIZ keeps its rows and the guards are back in
  // place.
  expect(contents()).toEqual(before);
});

test('files that other companies use are handed over to them; what nobody uses leaves the disk', () => {
  const { db, repo, company, ledger, purge } = purgeableBooks();
  const [ada, bora, can] = [company('ADA', 'arsiv'), company('BORA'), company('CAN')];
  const file = (companyId: string, sha256: string) =>
    saveWithHistory(
      uploadedFiles,
      {
        companyId,
        purpose: 'muavin',
        originalName: `${sha256}.xlsx`,
        storageKey: `${companyId}-${sha256}`,
        sha256,
        sizeBytes: 1,
        mime: '',
      },
      repo,
    );
  const use = (companyId: string, { id: fileId }: { id: string }) => ledger(companyId, 0, { fileId }).id;
  // own is used by ADA alone, lent also by BORA and CAN. known is used by BORA too, which gets a
  // row of its own with the same content.
  const [own, lent, known] = [file(ada.id, 'own'), file(ada.id, 'lent'), file(ada.id, 'known')];
  const boraKnown = file(bora.id, 'known');
  for (const each of [own, lent, known]) use(ada.id, each);
  const [boraLedger, canLedger, boraSecond] = [use(bora.id, lent), use(can.id, lent), use(bora.id, known)];

  const { summary } = purge(ada.id);
  // lent is absent because rows still name its storage key. ADA's known goes: BORA's ledger is
  // pointed to BORA's own row, which names a different stored file.
  expect(summary.storedFiles.map(({ storageKey }) => storageKey).sort()).toEqual(
    [known.storageKey, own.storageKey].sort(),
  );
  const fileOf = (ledgerId: string) =>
    db
      .select({ id: uploadedFiles.id, companyId: uploadedFiles.companyId, key: uploadedFiles.storageKey })
      .from(ledgerBatches)
      .innerJoin(uploadedFiles, eq(uploadedFiles.id, ledgerBatches.fileId))
      .where(eq(ledgerBatches.id, ledgerId))
      .get();
  // Owners are served in the order of their ids. BORA comes first and takes over the row of lent
  // under its old id; CAN gets a new row with the same storage key.
  expect([boraLedger, canLedger, boraSecond].map(fileOf)).toEqual([
    { id: lent.id, companyId: bora.id, key: lent.storageKey },
    { id: expect.not.stringContaining(lent.id), companyId: can.id, key: lent.storageKey },
    { id: boraKnown.id, companyId: bora.id, key: boraKnown.storageKey },
  ]);
});
