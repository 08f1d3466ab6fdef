/*
 * Reads customs files and the items, declarations, declaration lines and events that hang on them.
 * The four child lists share one condition, built by `matching` from company, file and status; the
 * list of files builds its own, since it takes no file id. Each list ends its order with the id,
 * so rows that tie on the earlier columns still come back in a fixed order. Nothing here writes.
 */
import { and, asc, eq } from 'drizzle-orm';
import type { AnySQLiteColumn } from 'drizzle-orm/sqlite-core';
import type { Db } from '../../../connection.ts';
import {
  istisnaGumrukDeclarations,
  istisnaGumrukDeclLines,
  istisnaGumrukEvents,
  istisnaGumrukFiles,
  istisnaGumrukItems,
} from '../../../schema/index.ts';
import { ofCompanies, ofKinds, same } from '../../conditions.ts';

export type GumrukFileRow = typeof istisnaGumrukFiles.$inferSelect;
export type GumrukItemRow = typeof istisnaGumrukItems.$inferSelect;
export type GumrukDeclarationRow = typeof istisnaGumrukDeclarations.$inferSelect;
export type GumrukLineRow = typeof istisnaGumrukDeclLines.$inferSelect;
export type GumrukEventRow = typeof istisnaGumrukEvents.$inferSelect;

interface Filter {
  /** None stands for every company, an empty list for no row. */
  companyIds?: readonly string[] | undefined;
  /** None and an empty list stand for every status. */
  statuses?: readonly ('aktif' | 'arsiv')[] | undefined;
}

/**
 * The company may be left out: a filter with only `fileId` asks for the rows of that file,
 * whichever company owns it.
 */
interface FileFilter extends Filter {
  fileId?: string | undefined;
}

const [files, items, declarations, lines, events] = [
  istisnaGumrukFiles,
  istisnaGumrukItems,
  istisnaGumrukDeclarations,
  istisnaGumrukDeclLines,
  istisnaGumrukEvents,
];

/**
 * The columns a table must have to go through `matching`; this lets the four child tables share it
 * although their rows differ.
 */
interface OfFile {
  companyId: AnySQLiteColumn<{ data: string }>;
  fileId: AnySQLiteColumn<{ data: string }>;
  status: AnySQLiteColumn<{ data: string }>;
}

/**
 * The parts are joined with AND, so a `fileId` that belongs to a company outside `companyIds`
 * gives no row.
 */
const matching = (table: OfFile, { companyIds, fileId, statuses }: FileFilter) =>
  and(ofCompanies(table.companyId, companyIds), same(table.fileId, fileId), ofKinds(table.status, statuses));

export const listIstisnaGumrukFiles = (db: Db, { companyIds, statuses }: Filter = {}): GumrukFileRow[] =>
  db
    .select()
    .from(files)
    .where(and(ofCompanies(files.companyId, companyIds), ofKinds(files.status, statuses)))
    .orderBy(asc(files.code), asc(files.id))
    .all();

export const listIstisnaGumrukItems = (db: Db, filter: FileFilter): GumrukItemRow[] =>
  db.select().from(items).where(matching(items, filter)).orderBy(asc(items.lineNo), asc(items.id)).all();

export const listIstisnaGumrukDeclarations = (db: Db, filter: FileFilter): GumrukDeclarationRow[] =>
  db
    .select()
    .from(declarations)
    .where(matching(declarations, filter))
    .orderBy(asc(declarations.declarationDate), asc(declarations.createdAt), asc(declarations.id))
    .all();

export const listIstisnaGumrukDeclLines = (db: Db, filter: FileFilter): GumrukLineRow[] =>
  db.select().from(lines).where(matching(lines, filter)).orderBy(asc(lines.createdAt), asc(lines.id)).all();

export const listIstisnaGumrukEvents = (db: Db, filter: FileFilter): GumrukEventRow[] =>
  db
    .select()
    .from(events)
    .where(matching(events, filter))
    .orderBy(asc(events.eventDate), asc(events.createdAt), asc(events.id))
    .all();

/**
 * An archived file with the same code is passed over. No order is given, so the answer is definite
 * only while a company has at most one active file per code.
 */
export const findActiveIstisnaGumrukFileByCode = (
  db: Db,
  companyId: string,
  code: string,
): GumrukFileRow | undefined =>
  db
    .select()
    .from(files)
    .where(and(eq(files.companyId, companyId), eq(files.status, 'aktif'), eq(files.code, code)))
    .limit(1)
    .get();
