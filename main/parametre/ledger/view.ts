// The read side of the ledger: which versions are in force or in conflict, and each version as its viewer gets it.

import { z } from 'zod';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { validOn } from '#shared/dates/span.ts';
import { enteredByLabel } from '#shared/parametre/ledger/authors.ts';
import {
  approveBlockedReason,
  type ParameterViewer,
  passivateBlockedReason,
} from '#shared/parametre/ledger/rights.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import { parameterStateKind } from '#shared/parametre/state.ts';
import { findParameterConflicts, PARAMETER_STATE_KIND_LABELS } from '#shared/parametre/versions.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import {
  type LegalParameterRow,
  listLegalParameterVersions,
} from '../../db/stores/parametre/legal-parameters.ts';
import { userNames } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { toEngineRow } from '../parameter-set.ts';

/**
 * What can't be read from a single row, worked out once for a set of rows and one date.
 * toParameterDto looks each row up in it.
 */
export interface ParameterLedger {
  users: ReadonlyMap<string, string>;
  /** Newest start first. */
  byCode: ReadonlyMap<string, readonly LegalParameterRow[]>;
  /**
   * At most one id per code, and none for a code without an active version valid on the day.
   */
  currentIds: ReadonlySet<string>;
  /**
   * Holds startKey values, not ids, since versions in conflict share their code and start.
   */
  conflictKeys: ReadonlySet<string>;
  /** Of the conflicts those between versions that apply on the day: none of them is in force. */
  undecidedKeys: ReadonlySet<string>;
}

/**
 * For example 'KV_ORANI|2027-01-01'. The conflict sets and the lookups in toParameterDto must both
 * build their keys here, or they would stop matching.
 */
export const startKey = ({ code, validFrom }: { code: string; validFrom: string }) => `${code}|${validFrom}`;
/**
 * A version still waiting for approval counts as active too; only a withdrawn one doesn't.
 */
export const isActive = ({ status }: LegalParameterRow) => status !== 'pasif';

/** `rows` in the ledger's order. */
export function buildLedger(
  rows: readonly LegalParameterRow[],
  users: ReadonlyMap<string, string>,
  asOf: string,
): ParameterLedger {
  // Grouping keeps the order of `rows` within each code, and both the search below and
  // effectiveToOf rely on newest first.
  const byCode = Map.groupBy(rows, ({ code }) => code);
  const applies = (row: LegalParameterRow) => isActive(row) && validOn(row, asOf);
  const engineRows = rows.map(toEngineRow);
  // The first version that applies is the one with the newest start. A code without one yields an
  // empty array, which flatMap drops. The two conflict sets differ only by date: one looks at all
  // versions, the other at those that apply on `asOf`.
  return {
    users,
    byCode,
    currentIds: new Set([...byCode.values()].flatMap((versions) => versions.find(applies)?.id ?? [])),
    conflictKeys: new Set(findParameterConflicts(engineRows).map(startKey)),
    undecidedKeys: new Set(findParameterConflicts(engineRows, { asOf }).map(startKey)),
  };
}

/** Only shown: an open version applies again when the later one is withdrawn or ends. */
function effectiveToOf(row: LegalParameterRow, versions: readonly LegalParameterRow[]): string | null {
  // A stored end wins over a derived one, and a withdrawn version gets no derived end.
  if (row.validTo || !isActive(row)) return row.validTo;
  // With newest first, the last match is the nearest later start. For active starts 2028-01-01,
  // 2027-01-01 and 2026-01-01, the oldest finds 2027-01-01 and is shown to end on 2026-12-31. ISO
  // dates sort correctly as text, and a version with the same start doesn't count as later.
  const next = versions.findLast((other) => isActive(other) && other.validFrom > row.validFrom);
  return next ? addDays(next.validFrom, -1) : null;
}

const conditionSchema = z.object({ field: z.string(), value: z.string() });

/**
 * Nothing stored, or something other than a list, gives no conditions. An item of the wrong shape
 * is left out by itself, since the empty array in its place vanishes in flatMap.
 */
function parseConditions(json: string | null): ParameterRecord['conditions'] {
  const stored = json && parseJson(json);
  return Array.isArray(stored) ? stored.flatMap((item) => conditionSchema.safeParse(item).data ?? []) : [];
}

/**
 * The order here is the order in which missing fields are listed to the user.
 */
const SOURCE_FIELD_NAMES = [
  ['documentType', 'Belge türü'],
  ['article', 'Madde'],
  ['officialSource', 'Resmî bağlantı'],
  ['accessedAt', 'Erişim tarihi'],
] as const;

/**
 * An empty text counts as missing, just like null.
 */
export const missingSourceFields = (row: LegalParameterRow): string[] =>
  SOURCE_FIELD_NAMES.filter(([field]) => !row[field]).map(([, name]) => name);

export function toParameterDto(
  row: LegalParameterRow,
  ledger: ParameterLedger,
  viewer: ParameterViewer,
): ParameterRecord {
  // Null stays null, so a version that nobody has approved or checked gets no name instead of a
  // label for an unknown user.
  const nameOf = (id: string | null) => id && enteredByLabel(ledger.users, id);
  const stateKind = parameterStateKind(row);
  // currentIds picks one version even when several with the same start compete, so isCurrent also
  // asks undecidedKeys and then marks none. `conflict` is wider, as it covers conflicts on other
  // dates, but a withdrawn version doesn't show it.
  return {
    ...row,
    effectiveTo: effectiveToOf(row, ledger.byCode.get(row.code) ?? []),
    enteredByName: enteredByLabel(ledger.users, row.enteredBy),
    approvedByName: nameOf(row.approvedBy),
    checkedByName: nameOf(row.checkedBy),
    isCurrent: ledger.currentIds.has(row.id) && !ledger.undecidedKeys.has(startKey(row)),
    stateKind,
    stateLabel: PARAMETER_STATE_KIND_LABELS[stateKind],
    conditions: parseConditions(row.conditionsJson),
    missingSourceFields: missingSourceFields(row),
    conflict: isActive(row) && ledger.conflictKeys.has(startKey(row)),
    approveBlockedReason: approveBlockedReason(row, viewer),
    passivateBlockedReason: passivateBlockedReason(row, viewer),
  };
}

/**
 * Identity and right come from the request's context, not from its input.
 */
export const viewerOf = (ctx: HandlerContext): ParameterViewer => ({
  id: ctx.requireUser().id,
  canApprove: ctx.hasPermission('approveParameter'),
});

/** The versions of one code, or of all, with their view on a date; by default today. */
export function readLedger(
  ctx: HandlerContext,
  { code, asOf = localDateIso(ctx.nowDate) }: { code?: string; asOf?: string | undefined },
) {
  // An absent or empty code loads all versions. One code is enough for recordOf, because the
  // versions in force and the derived ends are worked out per code.
  const rows = listLegalParameterVersions(ctx.db, code ? { code } : {});
  return { asOf, rows, ledger: buildLedger(rows, userNames(ctx.db), asOf) };
}

/** What a write answers with. */
export const recordOf = (ctx: HandlerContext, row: LegalParameterRow): ParameterRecord =>
  toParameterDto(row, readLedger(ctx, { code: row.code }).ledger, viewerOf(ctx));
