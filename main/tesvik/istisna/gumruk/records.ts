// A customs file with its records, as the evaluator and the window take them.
import type {
  GumrukDeclaration,
  GumrukEvent,
  GumrukLine,
  GumrukLineTaxes,
  GumrukTax,
} from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { D } from '#shared/money/decimal.ts';
import { minorToLira } from '#shared/money/minor.ts';
import type {
  GumrukFileData,
  GumrukLineData,
  GumrukLineTax,
} from '#shared/tesvik/istisna/gumruk/file-data.ts';
import { GUMRUK_TAX_FIELD } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import type { Db } from '../../../db/connection.ts';
import {
  type GumrukDeclarationRow,
  type GumrukEventRow,
  type GumrukFileRow,
  type GumrukItemRow,
  type GumrukLineRow,
  listIstisnaGumrukDeclarations,
  listIstisnaGumrukDeclLines,
  listIstisnaGumrukEvents,
  listIstisnaGumrukItems,
} from '../../../db/stores/tesvik/istisna/gumruk.ts';
import { projectDays } from '../project-days.ts';

/**
 * The rows of one file as loaded. The lists may hold archived rows when the loader was asked for
 * them, which is why countedLines and gumrukData filter by status again.
 */
export interface GumrukRecords {
  file: GumrukFileRow;
  items: readonly GumrukItemRow[];
  declarations: readonly GumrukDeclarationRow[];
  lines: readonly GumrukLineRow[];
  events: readonly GumrukEventRow[];
  /**
   * Already bound to the project and pathway of this file, so the caller passes only the day.
   */
  outsideProject: (day: string) => string | null;
}

/** Both laws free only what is imported for a project while it runs under them. */
function fileDays(db: Db, companyId: string): (file: GumrukFileRow) => GumrukRecords['outsideProject'] {
  const outside = projectDays(db, companyId);
  // Only the pathway 4691_ek2 is judged under 4691; every other one, such as 5746_3_8, falls under
  // 5746.
  return ({ projectId, pathway }) => outside(projectId, pathway === '4691_ek2' ? '4691' : '5746');
}

/** The file with its active records, or with the archived ones too. */
export function loadGumruk(db: Db, file: GumrukFileRow, includeArchived = false): GumrukRecords {
  // An empty list of statuses means no restriction, not that nothing matches.
  const filter = { fileId: file.id, statuses: includeArchived ? [] : (['aktif'] as const) };
  return {
    file,
    items: listIstisnaGumrukItems(db, filter),
    declarations: listIstisnaGumrukDeclarations(db, filter),
    lines: listIstisnaGumrukDeclLines(db, filter),
    events: listIstisnaGumrukEvents(db, filter),
    outsideProject: fileDays(db, file.companyId)(file),
  };
}

/** Many files of a company with their active records, read list by list. */
export function loadGumrukFiles(db: Db, companyId: string, files: readonly GumrukFileRow[]): GumrukRecords[] {
  // Four lists are read for the whole company however many files are asked for, instead of four
  // for each file. Rows of files that weren't asked for are grouped too, but never picked up.
  const filter = { companyIds: [companyId], statuses: ['aktif'] as const };
  // Groups the rows once and returns a lookup by file; a file without rows gets an empty list, as
  // it would from loadGumruk.
  const byFile = <Row extends { fileId: string }>(rows: readonly Row[]) => {
    const groups = Map.groupBy(rows, ({ fileId }) => fileId);
    return ({ id }: GumrukFileRow) => groups.get(id) ?? [];
  };
  const items = byFile(listIstisnaGumrukItems(db, filter));
  const declarations = byFile(listIstisnaGumrukDeclarations(db, filter));
  const lines = byFile(listIstisnaGumrukDeclLines(db, filter));
  const events = byFile(listIstisnaGumrukEvents(db, filter));
  // Called once outside the loop, so the project days of the company are prepared a single time
  // and then bound to each file.
  const outsideProject = fileDays(db, companyId);
  return files.map((file) => ({
    outsideProject: outsideProject(file),
    file,
    items: items(file),
    declarations: declarations(file),
    lines: lines(file),
    events: events(file),
  }));
}

/**
 * Null stays null, so a quantity or rate that nobody entered isn't taken for zero.
 */
const decimal = (text: string | null) => (text === null ? null : D(text));
const isActive = ({ status }: { status: 'aktif' | 'arsiv' }) => status === 'aktif';

/**
 * Gathers the flat columns of a row into one object per tax. It is the reverse of lineTaxColumns;
 * a further tax has to be added to both and to taxesData.
 */
export const taxesOfLine = (line: GumrukLineRow): GumrukLineTaxes => ({
  duty: { assessedMinor: line.dutyAssessedMinor, exempt: line.dutyExempt, paidMinor: line.dutyPaidMinor },
  fund: { assessedMinor: line.fundAssessedMinor, exempt: line.fundExempt, paidMinor: line.fundPaidMinor },
  vat: { assessedMinor: line.vatAssessedMinor, exempt: line.vatExempt, paidMinor: line.vatPaidMinor },
  otv: { assessedMinor: line.otvAssessedMinor, exempt: line.otvExempt, paidMinor: line.otvPaidMinor },
  levy: { assessedMinor: line.levyAssessedMinor, exempt: line.levyExempt, paidMinor: line.levyPaidMinor },
  other: { assessedMinor: line.otherAssessedMinor, exempt: line.otherExempt, paidMinor: line.otherPaidMinor },
});

/**
 * Spreads the nested taxes back over the columns of the line table, so that taxesOfLine reads the
 * same values again.
 */
export const lineTaxColumns = ({ duty, fund, vat, otv, levy, other }: GumrukLineTaxes) => ({
  dutyAssessedMinor: duty.assessedMinor,
  dutyExempt: duty.exempt,
  dutyPaidMinor: duty.paidMinor,
  fundAssessedMinor: fund.assessedMinor,
  fundExempt: fund.exempt,
  fundPaidMinor: fund.paidMinor,
  vatAssessedMinor: vat.assessedMinor,
  vatExempt: vat.exempt,
  vatPaidMinor: vat.paidMinor,
  otvAssessedMinor: otv.assessedMinor,
  otvExempt: otv.exempt,
  otvPaidMinor: otv.paidMinor,
  levyAssessedMinor: levy.assessedMinor,
  levyExempt: levy.exempt,
  levyPaidMinor: levy.paidMinor,
  otherAssessedMinor: other.assessedMinor,
  otherExempt: other.exempt,
  otherPaidMinor: other.paidMinor,
});

/**
 * The evaluator calculates in lira while the rows hold minor units; the exempt answer passes
 * through unchanged.
 */
const taxData = ({ assessedMinor, exempt, paidMinor }: GumrukTax): GumrukLineTax => ({
  assessed: minorToLira(assessedMinor),
  exempt,
  paid: minorToLira(paidMinor),
});

/**
 * The evaluator has its own keys for the taxes, so each is placed under the name that
 * GUMRUK_TAX_FIELD gives it.
 */
function taxesData(line: GumrukLineRow): GumrukLineData['taxes'] {
  const { duty, fund, vat, otv, levy, other } = taxesOfLine(line);
  return {
    [GUMRUK_TAX_FIELD.duty]: taxData(duty),
    [GUMRUK_TAX_FIELD.fund]: taxData(fund),
    [GUMRUK_TAX_FIELD.vat]: taxData(vat),
    [GUMRUK_TAX_FIELD.otv]: taxData(otv),
    [GUMRUK_TAX_FIELD.levy]: taxData(levy),
    [GUMRUK_TAX_FIELD.other]: taxData(other),
  };
}

/** The lines that count: those of an active declaration, for an active item. */
export function countedLines({ items, declarations, lines }: GumrukRecords): GumrukLineRow[] {
  // Ids of items and declarations share one set, which works as long as no item has the id of a
  // declaration.
  const open = new Set([...items, ...declarations].filter(isActive).map(({ id }) => id));
  // A line drops out when it, its item or its declaration is archived. Archiving a declaration
  // thus frees its quantities without touching its lines, and reactivating it brings back those
  // that are still active.
  return lines.filter((line) => isActive(line) && open.has(line.itemId) && open.has(line.declarationId));
}

/** What the evaluator reads of a file: its active records as of a day. */
export function gumrukData(records: GumrukRecords, today: string): GumrukFileData {
  // The day is only handed on and nothing is filtered by it, so later lines and events stay in the
  // result. It needn't be the current day either: assertDeclarationLines passes the date of the
  // declaration.
  const { file, declarations } = records;
  const items = records.items.filter(isActive);
  // Events carry only the id of their item, so this set keeps out the events of archived items.
  const known = new Set(items.map(({ id }) => id));
  const declarationOf = new Map(declarations.map((declaration) => [declaration.id, declaration]));
  // Only kapandi counts as closed; a file with the status iptal is passed on as not closed.
  return {
    pathway: file.pathway,
    hasProject: file.projectId !== null,
    outsideProject: records.outsideProject,
    closed: file.fileStatus === 'kapandi',
    today,
    document: {
      typeCode: file.docTypeCode,
      number: file.docNo,
      date: file.docDate,
      validUntil: file.docValidUntil,
      verified: file.docVerified,
    },
    items: items.map((item) => ({
      ...item,
      approvedQty: decimal(item.approvedQty),
      approvedValue: minorToLira(item.approvedValueMinor),
      permit: item.permitState,
    })),
    lines: countedLines(records).flatMap((line) => {
      // countedLines has already checked the declaration, so the empty branch below mainly settles
      // the type.
      const declaration = declarationOf.get(line.declarationId);
      return declaration
        ? {
            declarationId: declaration.id,
            declarationNo: declaration.declarationNo,
            declarationDate: declaration.declarationDate,
            itemId: line.itemId,
            qty: D(line.qty),
            value: minorToLira(line.valueMinor),
            currency: line.currency,
            fxRate: decimal(line.fxRate),
            fxDate: line.fxDate,
            taxes: taxesData(line),
          }
        : [];
    }),
    events: records.events
      .filter((event) => isActive(event) && known.has(event.itemId))
      .map(({ id, itemId, kind, eventDate, qty }) => ({
        id,
        itemId,
        kind,
        date: eventDate,
        qty: decimal(qty),
        note: null,
      })),
  };
}

/** The lists of a file's screen; each line and event names its item. */
export function recordDtos({ items, declarations, lines, events }: GumrukRecords): {
  declarations: GumrukDeclaration[];
  events: GumrukEvent[];
} {
  // Unlike gumrukData this filters nothing: whatever was loaded is shown. If only active rows were
  // loaded, a line of an archived item finds no label and shows EMPTY_VALUE.
  const labels = new Map(items.map(({ id, label }) => [id, label]));
  const itemLabel = (id: string) => labels.get(id) ?? EMPTY_VALUE;
  // The nested taxes are added to the row, whose flat tax columns stay in the object. Lines of a
  // declaration that wasn't loaded are grouped but never looked up.
  const linesOf = Map.groupBy(
    lines.map(
      (line): GumrukLine => ({ ...line, itemLabel: itemLabel(line.itemId), taxes: taxesOfLine(line) }),
    ),
    ({ declarationId }) => declarationId,
  );
  // A declaration without lines stays in the list with an empty one.
  return {
    declarations: declarations.map((declaration) => ({
      ...declaration,
      lines: linesOf.get(declaration.id) ?? [],
    })),
    events: events.map((event) => ({ ...event, itemLabel: itemLabel(event.itemId) })),
  };
}
