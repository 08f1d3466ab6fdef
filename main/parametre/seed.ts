// Puts the built-in values and deadlines into the ledger. It never overwrites what a user or a package put there.
import { createHash } from 'node:crypto';
import { AUTO_APPROVER, SEED_ENTERED_BY } from '#shared/parametre/ledger/authors.ts';
import { expandTaxCalendar, SEED_CALENDAR } from '#shared/parametre/seeds/calendar.ts';
import { SEED_DUZELTMELERI, SEED_PARAMETERS, type SeedCorrection } from '#shared/parametre/seeds/index.ts';
import type { SeedItem } from '#shared/parametre/seeds/series.ts';
import { deriveVerification } from '#shared/parametre/verification.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { appendAudit } from '../db/audit/log.ts';
import { type DatabaseHandle, type Db, withTransaction } from '../db/connection.ts';
import { type RepoContext, saveWithHistory, systemContext } from '../db/history/save.ts';
import { legalParameters } from '../db/schema/index.ts';
import {
  countLegalParametersEnteredBy,
  type LegalParameterRow,
  listLegalParameterVersions,
} from '../db/stores/parametre/legal-parameters.ts';
import { getSetting, putSetting } from '../db/stores/settings.ts';
import { countBuiltInDeadlines, renewBuiltInCalendar } from '../db/stores/takvim/tax-calendar.ts';

export const keyOf = ({ code, validFrom }: { code: string; validFrom: string }) => `${code} ${validFrom}`;

export const isOfUser = ({ sourceKind }: LegalParameterRow) =>
  sourceKind === 'kullanici' || sourceKind === 'duzenlenmis';

/** What a user took back says nothing of its day. A delivered version that was withdrawn stays so. */
export const holdsItsDay = (row: LegalParameterRow): boolean => row.status !== 'pasif' || !isOfUser(row);

/** The stored built-in versions by code and first day. */
type BuiltIn = Map<string, LegalParameterRow>;

/** Of all that the program brings. */
export const builtInChecksum = () =>
  createHash('sha256')
    .update(JSON.stringify([SEED_PARAMETERS, SEED_DUZELTMELERI, expandTaxCalendar(SEED_CALENDAR)]))
    .digest('hex');

/** Which built-in values the data holds. Only the program adds such rows, so one that is gone shows in their number. */
const heldBuiltIns = (db: Db, checksum: string) =>
  [checksum, countLegalParametersEnteredBy(db, SEED_ENTERED_BY), countBuiltInDeadlines(db)].join(' ');

/**
 * Reading the whole ledger takes a while: an ordinary start, which would find nothing to add, spares it. After a restore
 * the kept mark tells nothing of the data.
 */
export function seedWhenChanged(handle: DatabaseHandle, now: string, restored = false): void {
  const { db } = handle;
  // The built program knows its checksum.
  const checksum = process.env.ZEVRA_YERLESIK_OZETI ?? builtInChecksum();
  if (!restored && getSetting(db, SETTING_KEYS.builtInValues) === heldBuiltIns(db, checksum)) return;
  withTransaction(handle, () => {
    seedUyum(handle, now);
    putSetting(systemContext(db, now), SETTING_KEYS.builtInValues, heldBuiltIns(db, checksum), {
      history: false,
    });
  });
}

export function seedUyum(
  handle: DatabaseHandle,
  now = new Date().toISOString(),
  { items = SEED_PARAMETERS.parametreler, corrections = SEED_DUZELTMELERI } = {},
) {
  return withTransaction(handle, () => {
    const repo = systemContext(handle.db, now);
    const stored = listLegalParameterVersions(repo.db);
    const held = new Set(stored.filter(holdsItsDay).map(keyOf));
    const calendar = renewBuiltInCalendar(repo.db, expandTaxCalendar(SEED_CALENDAR));
    const added = items.filter((item) => !held.has(keyOf(item))).map((item) => addBuiltIn(repo, item));
    const builtIn: BuiltIn = new Map(
      stored.filter(({ enteredBy }) => enteredBy === SEED_ENTERED_BY).map((row) => [keyOf(row), row]),
    );
    return {
      parametersAdded: added.length,
      sourceFieldsFilled: fillSourceFields(repo, builtIn, items),
      correctionsApplied: uygulaSeedDuzeltmeleri(repo, builtIn, items, corrections),
      calendarAdded: calendar.added,
      calendarCorrected: calendar.corrected,
    };
  });
}

export function addBuiltIn(repo: RepoContext, item: SeedItem) {
  const verification = deriveVerification(item);
  const state =
    verification === 'kaynakli'
      ? ({
          status: 'onayli',
          approvedBy: AUTO_APPROVER.yerlesik,
          approvedAt: repo.now,
          note: 'Yerleşik başlangıç seti; resmî kaynağı yazılıdır, programla yürürlüktedir.',
        } as const)
      : ({
          status: 'dogrulanmali',
          note: 'Yerleşik başlangıç seti; kaynağı belirsiz olduğu için Doğrulanmalı: dayanağıyla karşılaştırıp onaylayın.',
        } as const);
  const origin = {
    enteredBy: SEED_ENTERED_BY,
    packageVersion: SEED_PARAMETERS.paketSurumu,
    sourceKind: 'yerlesik',
  } as const;
  return saveWithHistory(
    legalParameters,
    { ...item, ...origin, verification, ...state },
    repo,
    'Yerleşik başlangıç parametresi',
  );
}

/** Only this version of a user keeps a delivered one of its day out of the ledger. */
export const holdsDayAlone = (db: Db, row: LegalParameterRow): boolean =>
  isOfUser(row) &&
  !listLegalParameterVersions(db, { code: row.code }).some(
    (other) => other.id !== row.id && holdsItsDay(other) && keyOf(other) === keyOf(row),
  );

export const builtInOfDay = (row: LegalParameterRow): SeedItem | undefined =>
  SEED_PARAMETERS.parametreler.find((item) => keyOf(item) === keyOf(row));

const SOURCE_FIELDS = ['documentType', 'article', 'accessedAt', 'sourceVersion', 'institution'] as const;

/** Gives built-in versions the source fields that a later release knows; what a version has, it keeps. */
function fillSourceFields(repo: RepoContext, builtIn: BuiltIn, items: readonly SeedItem[]): number {
  let filled = 0;
  for (const item of items) {
    const row = builtIn.get(keyOf(item));
    const gaps = SOURCE_FIELDS.filter((field) => item[field] && !row?.[field]);
    if (!row || !gaps.length) continue;
    const change = {
      id: row.id,
      version: row.version,
      ...Object.fromEntries(gaps.map((field) => [field, item[field]])),
    };
    builtIn.set(
      keyOf(item),
      saveWithHistory(legalParameters, change, repo, 'kaynak kaydı alanları tamamlandı'),
    );
    filled++;
  }
  return filled;
}

const CORRECTION_GUARDS = ['value', 'validTo', 'basis', 'officialSource'] as const;
const correctable = ({ basis, validTo, officialSource }: SeedItem | LegalParameterRow) => ({
  basis,
  validTo,
  officialSource,
});

function uygulaSeedDuzeltmeleri(
  repo: RepoContext,
  builtIn: BuiltIn,
  items: readonly SeedItem[],
  corrections: readonly SeedCorrection[],
): number {
  let applied = 0;
  for (const { eski, gerekce, ...target } of corrections) {
    const key = keyOf(target);
    const row = builtIn.get(key);
    const item = items.find((candidate) => keyOf(candidate) === key);
    if (!row || !item || row.status === 'onayli') continue;
    if (CORRECTION_GUARDS.some((field) => field in eski && row[field] !== (eski[field] ?? null))) continue;
    const change = { id: row.id, version: row.version, ...correctable(item) };
    builtIn.set(key, saveWithHistory(legalParameters, change, repo, gerekce));
    appendAudit(repo.db, {
      at: repo.now,
      userId: repo.userId,
      username: repo.username,
      action: 'parametre.yerlesikDuzeltme',
      entityTable: 'legal_parameters',
      entityId: row.id,
      before: correctable(row),
      after: { ...correctable(item), gerekce },
    });
    applied++;
  }
  return applied;
}
