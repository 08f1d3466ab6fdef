// Results that are frozen as they stood: sworn advisers' files and support reports.

import type { AnlikGoruntu } from '#shared/contracts/tesvik/destek/reports.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { validOn } from '#shared/dates/span.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ParameterVersion } from '#shared/parametre/versions.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import type { Db } from '../db/connection.ts';
import { insertCalcSnapshot, listCalcSnapshotHeads } from '../db/stores/karar/calc-snapshots.ts';
import { userNames } from '../db/stores/users/users.ts';
import { type HandlerContext, todayOf } from '../router/context.ts';
import { auditRecord } from '../router/guards.ts';
import { sha256Of } from './packages/package-file.ts';
import { legalParameterSet } from './parameter-set.ts';

/** What a snapshot keeps of the legal values behind it. */
export type ParameterRef = Pick<ParameterVersion, 'code' | 'value' | 'validFrom' | 'status'>;

/** The legal values whose codes begin so, as they hold on the day. */
export const parameterVersionsOf = (db: Db, prefixes: readonly string[], asOf: string): ParameterVersion[] =>
  legalParameterSet(db).set.filter(
    (version) => prefixes.some((prefix) => version.code.startsWith(prefix)) && validOn(version, asOf),
  );

/**
 * Copies the four fields one by one, because a whole ParameterVersion also fits the parameter
 * type: freeze sends its refs through here so that no further fields get into the stored JSON.
 */
export const refOf = ({ code, value, validFrom, status }: ParameterRef): ParameterRef => ({
  code,
  value,
  validFrom,
  status,
});

/** The newest first. */
export const snapshotsOf = (db: Db, sourceTable: string, sourceId: string): AnlikGoruntu[] =>
  snapshotsBySource(db, sourceTable, [sourceId]).get(sourceId) ?? [];

/**
 * Fetches the snapshots of many sources with one listing and one look at the user names. Each id
 * asked for gets an entry, an empty list if it has no snapshots.
 */
export function snapshotsBySource(
  db: Db,
  sourceTable: string,
  sourceIds: readonly string[],
): Map<string, AnlikGoruntu[]> {
  const names = userNames(db);
  const snapshots = new Map<string, AnlikGoruntu[]>(sourceIds.map((id) => [id, []]));
  // Pushing keeps the order of the heads, so this reversal is what puts the newest first in each
  // list; freeze relies on it when it takes the first element.
  const heads = listCalcSnapshotHeads(db, sourceTable, sourceIds, 'code').reverse();
  // The creator's id is replaced by a name and field is left out of the result. An id without a
  // known user gets the fallback text, while an empty createdBy is passed on as it is.
  for (const { sourceId, createdBy, field: _, ...row } of heads)
    snapshots.get(sourceId)?.push({
      ...row,
      createdByName: createdBy && (names.get(createdBy) ?? 'Bilinmeyen kullanıcı'),
    });
  return snapshots;
}

interface FreezeOrder {
  sourceTable: string;
  sourceId: string;
  companyId: string;
  calcKind: 'ymm-dosya' | 'destek-rapor';
  calcVersion: string;
  appVersion: string;
  input: object;
  result: object;
  documentLinks: readonly { kind: string; id: string; label: string }[];
  parameterRefs: readonly ParameterRef[];
  /**
   * With null the snapshot gets a standard text and the audit record carries no reason.
   */
  reason: string | null;
  /** What the audit trail tells beside the revision. */
  audited: object;
}

export function freeze(ctx: HandlerContext, order: FreezeOrder): AnlikGoruntu {
  const { sourceTable, sourceId, companyId, calcKind, reason } = order;
  // Serialized once, so that the hash below is taken of exactly the text that is stored.
  const resultJson = canonicalJson(order.result);
  const { id, revision } = insertCalcSnapshot(ctx.repo, {
    sourceTable,
    sourceId,
    companyId,
    calcKind,
    asOf: todayOf(ctx),
    engineVersion: `${order.calcVersion}+${ENGINE_VERSION}+uygulama@${order.appVersion}`,
    inputJson: canonicalJson(order.input),
    documentLinksJson: canonicalJson(order.documentLinks),
    parameterRefsJson: canonicalJson(order.parameterRefs.map(refOf)),
    resultJson,
    resultHash: sha256Of(resultJson),
    diffJson: null,
    reason: reason ?? 'Anlık görüntü alındı',
  });
  // Comes after the insert because the record needs the new id and revision.
  auditRecord(ctx, {
    table: 'calc_snapshots',
    id,
    companyId,
    after: { sourceTable, sourceId, revision, ...order.audited },
    ...(reason && { reason }),
  });
  // Reads the snapshot back to return it in the form that the lists use, with the creator's name.
  // The first element is the newest, the one just inserted.
  const [newest] = snapshotsOf(ctx.db, sourceTable, sourceId);
  if (!newest) throw new ZvError('IC_HATA');
  return newest;
}
