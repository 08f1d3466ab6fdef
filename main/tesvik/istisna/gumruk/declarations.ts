/*
 * Saves and restores import declarations and their item lines within a customs exemption file. A
 * save loads the open file's records, checks the new state against them, then writes and leaves an
 * audit record. A new declaration may bring its lines along; later lines are added or changed one
 * at a time through saveLine. Restoring runs the same kind of checks but writes nothing itself.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  istisnaGumrukBeyannameKaydet,
  istisnaGumrukSatirKaydet,
} from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi } from '#shared/errors/zv-error.ts';
import { D, decimalText } from '#shared/money/decimal.ts';
import { identityKey } from '#shared/text/folding.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { istisnaGumrukDeclarations, istisnaGumrukDeclLines } from '../../../db/schema/index.ts';
import type { GumrukDeclarationRow, GumrukLineRow } from '../../../db/stores/tesvik/istisna/gumruk.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { editedRecord, upsert } from '../../../router/records.ts';
import { assertDeclarationLines, assertSameParent, requireItem, requireOpenFile } from './guards.ts';
import { countedLines, type GumrukRecords, lineTaxColumns } from './records.ts';

const DECLARATION = { table: istisnaGumrukDeclarations, noun: 'Beyanname' };
const LINE = { table: istisnaGumrukDeclLines, noun: 'Beyanname kalemi' };
const LINE_ADDED = 'Beyanname kalemi eklendi';

/**
 * Numbers are compared by their identity key, so two spellings that fold to the same key count as
 * one number. `own` leaves out the declaration being edited.
 */
function assertNewNumber({ declarations }: GumrukRecords, declarationNo: string, own?: string): void {
  const key = identityKey(declarationNo);
  if (declarations.some((other) => other.id !== own && identityKey(other.declarationNo) === key))
    throw fieldError('declarationNo', 'Bu dosyada aynı numaralı etkin bir beyanname zaten var.');
}

/** One total for each item, so that a refusal names all that is declared of it. */
const totalsOf = (lines: readonly GumrukLineRow[]) =>
  [...Map.groupBy(lines, ({ itemId }) => itemId)].map(([itemId, same]) => ({
    itemId,
    qty: decimalText(topla(same.map(({ qty }) => D(qty)))),
  }));

export function saveDeclaration(input: InputOf<typeof istisnaGumrukBeyannameKaydet>, ctx: HandlerContext) {
  const { companyId, fileId, id, version, lines, reason, ...values } = input;
  const { declarationNo, declarationDate } = values;
  requireActiveCompany(ctx, companyId);
  // The records loaded here are what the later checks compare against, so this has to come first.
  const records = requireOpenFile(ctx, input);
  assertNewNumber(records, declarationNo, id);
  // From here on an edit has an empty `lines`, so the loops over it below do work for new
  // declarations alone.
  if (id && lines.length)
    throw fieldError(
      'lines',
      'Mevcut beyannameye kalem "Beyanname kalemi" ucuyla eklenir; burada yalnız başlık güncellenir.',
    );
  const before = editedRecord(ctx, DECLARATION, { id: id ?? null, companyId });
  if (before) {
    // The file is fixed when the declaration is created; an edit cannot move it to another one.
    assertSameParent(before.fileId === fileId, DECLARATION.noun);
    const own = countedLines(records).filter(({ declarationId }) => declarationId === id);
    // An edit may change the date, so the lines already declared are checked again under the new
    // one. Two lines of one item with 3 and 4 go in as a single 7, and their ids go along so that
    // the stored lines are not counted a second time.
    assertDeclarationLines(records, declarationDate, totalsOf(own), new Set(own.map((line) => line.id)));
  }
  // Each item is looked up in this file before the quantities are checked, and both happen before
  // the first write.
  for (const line of lines) requireItem(ctx, { fileId, itemId: line.itemId });
  assertDeclarationLines(records, declarationDate, lines);
  // The header is written first because its lines need its id.
  const saved = upsert(
    ctx,
    istisnaGumrukDeclarations,
    { id, version },
    values,
    { companyId, fileId },
    { created: 'İthalat beyannamesi kaydedildi', updated: reason ?? 'İthalat beyannamesi güncellendi' },
  );
  // No id is passed, so each line becomes a new record. The taxes are taken out of the line
  // because they are stored in columns of their own.
  for (const { taxes, ...line } of lines)
    upsert(
      ctx,
      istisnaGumrukDeclLines,
      {},
      { ...line, ...lineTaxColumns(taxes) },
      { companyId, fileId, declarationId: saved.id },
      { created: LINE_ADDED, updated: LINE_ADDED },
    );
  // `lines` is the number sent with this call, so a change of the header records 0 however many
  // lines the declaration has.
  auditRecord(ctx, {
    table: getTableName(istisnaGumrukDeclarations),
    id: saved.id,
    companyId,
    ...(before && {
      before: { declarationNo: before.declarationNo, declarationDate: before.declarationDate },
    }),
    after: { declarationNo, declarationDate, lines: lines.length },
    reason,
  });
  return saved;
}

function requireDeclaration(
  ctx: HandlerContext,
  { declarationId, companyId, fileId }: Pick<GumrukLineRow, 'declarationId' | 'companyId' | 'fileId'>,
): GumrukDeclarationRow {
  const declaration = requireOwned(
    ctx,
    istisnaGumrukDeclarations,
    { id: declarationId, companyId },
    DECLARATION.noun,
  );
  // Belonging to the company is not enough: the declaration must also be in the same file and
  // active. Both failures give the same message on the field.
  if (declaration.fileId !== fileId || declaration.status !== 'aktif')
    throw fieldError(
      'declarationId',
      bulunamadiIletisi('Etkin beyanname bu dosyada', 'Listeden geçerli bir kayıt seçin.'),
    );
  return declaration;
}

type NewLine = Pick<GumrukLineRow, 'companyId' | 'fileId' | 'declarationId' | 'itemId' | 'qty'>;

function assertLine(ctx: HandlerContext, records: GumrukRecords, line: NewLine, own?: string): void {
  // A line has no date of its own; the quantities are checked as of its declaration's date.
  const { declarationDate } = requireDeclaration(ctx, line);
  requireItem(ctx, line);
  assertDeclarationLines(records, declarationDate, [line], new Set(own ? [own] : []));
}

export function saveLine(input: InputOf<typeof istisnaGumrukSatirKaydet>, ctx: HandlerContext) {
  const { companyId, fileId, declarationId, id, version, reason, taxes, ...values } = input;
  requireActiveCompany(ctx, companyId);
  const records = requireOpenFile(ctx, input);
  const before = editedRecord(ctx, LINE, { id: id ?? null, companyId });
  // A line stays under the declaration it was created in.
  if (before) assertSameParent(before.declarationId === declarationId, LINE.noun);
  // The item is among the values an edit may change, so item and quantity are checked on each save
  // and not just for a new line.
  assertLine(ctx, records, input, id);
  const saved = upsert(
    ctx,
    istisnaGumrukDeclLines,
    { id, version },
    { ...values, ...lineTaxColumns(taxes) },
    { companyId, fileId, declarationId },
    { created: LINE_ADDED, updated: reason ?? 'Beyanname kalemi güncellendi' },
  );
  auditRecord(ctx, {
    table: getTableName(istisnaGumrukDeclLines),
    id: saved.id,
    companyId,
    ...(before && { before: { qty: before.qty } }),
    after: { itemId: saved.itemId, qty: saved.qty },
    reason,
  });
  return saved;
}

/** A declaration comes back with its lines: they are declared anew. */
export function restoreDeclaration(ctx: HandlerContext, declaration: GumrukDeclarationRow): void {
  const records = requireOpenFile(ctx, declaration);
  assertNewNumber(records, declaration.declarationNo);
  // No own ids are passed here, so the returning lines are weighed as an addition to what the file
  // already counts.
  assertDeclarationLines(
    records,
    declaration.declarationDate,
    records.lines.filter(({ declarationId }) => declarationId === declaration.id),
  );
}

/**
 * The declaration has to be active for this to pass, so an archived declaration must be restored
 * before one of its lines can be.
 */
export const restoreLine = (ctx: HandlerContext, line: GumrukLineRow): void =>
  assertLine(ctx, requireOpenFile(ctx, line), line);
