import { and, eq, gt, gte, lt, sql } from 'drizzle-orm';
import { z } from 'zod';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { readDecimal } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../connection.ts';
import { type NewRecord, type RepoContext, saveWithHistory } from '../../history/save.ts';
import { newId } from '../../ids.ts';
import { FINDING_SEVERITIES, findingScopes, findings, fiscalPeriods } from '../../schema/index.ts';
import {
  inList,
  notOfArchivedPeriod,
  notOfWithdrawnRun,
  ofPeriod,
  sameOrEmpty,
  startsWith,
} from '../conditions.ts';
import { companyYears } from '../sirket/fiscal-years.ts';
import type { FindingRow } from './findings.ts';

/** What an analysis found. The rest of the row is kept by the store. */
export type FindingInput = Required<
  Pick<
    NewRecord<typeof findings>,
    | 'companyId'
    | 'periodId'
    | 'runId'
    | 'sourceType'
    | 'subType'
    | 'groupCode'
    | 'scopeKey'
    | 'sourceRef'
    | 'fingerprint'
    | 'severity'
    | 'title'
    | 'description'
    | 'action'
    | 'basis'
    | 'figuresJson'
  >
> &
  Pick<NewRecord<typeof findings>, 'restsOn' | 'itemKey'>;

export interface FindingsWrite {
  companyId: string | null;
  periodId: string | null;
  sourceType: string;
  /** Empty for a source that writes all its findings at once. */
  scopeKey: string;
  items: Iterable<FindingInput>;
  /** Resolves the open findings of the scope that are not among the items. */
  resolveMissing: boolean;
  /** Fingerprints of what the source couldn't judge this time: an open finding of it stays open. */
  unjudged?: ReadonlySet<string>;
  /** False: a resolved finding stays resolved although it is found again. */
  reopenResolved?: boolean;
  /** They are duties: what a user has done stays done although the source names it again. */
  areDuties?: boolean;
}

export interface FindingCounts {
  created: number;
  updated: number;
  unchanged: number;
  reopened: number;
  keptAccepted: number;
  resolved: number;
}

export const CONTENT_KEYS = [
  'severity',
  'title',
  'description',
  'action',
  'basis',
  'figuresJson',
  'subType',
  'groupCode',
  'sourceRef',
] as const satisfies readonly (keyof FindingInput)[];

const contentChanged = (stored: FindingRow, item: FindingInput) =>
  CONTENT_KEYS.some((key) => stored[key] !== item[key]);

/** Each with its history row takes about as long as one frame. */
const WRITTEN_AT_ONCE = 150;
const LOOKED_AT_ONCE = 2000;

/** Writes what a source found: a finding that is known by its fingerprint keeps its row and what users did with it. */
export const upsertFindings = (repo: RepoContext, write: FindingsWrite): FindingCounts =>
  atOnce(upsertFindingsInSteps(repo, write));

/** Each step may be a transaction of its own: it reads anew what it changes. */
export function* upsertFindingsInSteps(repo: RepoContext, write: FindingsWrite): Steps<FindingCounts> {
  const counts = { created: 0, updated: 0, unchanged: 0, reopened: 0, keptAccepted: 0, resolved: 0 };
  const found = new Set(write.unjudged);
  const items = write.items[Symbol.iterator]();
  for (let rest = true; rest; ) {
    const portion = new Map<string, FindingInput>();
    while (rest && portion.size < WRITTEN_AT_ONCE) {
      const { done, value } = items.next();
      if (done) rest = false;
      else portion.set(value.fingerprint, value);
    }
    writePortion(repo, portion, write, counts);
    for (const fingerprint of portion.keys()) found.add(fingerprint);
    if (rest) yield;
  }
  if (write.resolveMissing) yield* resolveMissing(repo, write, found, counts);
  return counts;
}

function writePortion(
  repo: RepoContext,
  items: ReadonlyMap<string, FindingInput>,
  write: Pick<FindingsWrite, 'reopenResolved' | 'areDuties'>,
  counts: FindingCounts,
): void {
  const known = findingsByFingerprint(repo.db, [...items.keys()]);
  const accepted = acceptedBefore(
    repo.db,
    [...items.values()].filter(({ fingerprint }) => !known.has(fingerprint)),
  );
  const seenAgain = new Map<string, FindingInput[]>();
  for (const [fingerprint, item] of items) {
    const stored = known.get(fingerprint);
    const outcome = stored
      ? writeFinding(repo, item, stored, write)
      : addFinding(repo, item, accepted.get(item.itemKey ?? ''));
    counts[outcome]++;
    // One run finds the same each time that somebody looks at it.
    const isOfSameRun = item.runId !== null && stored?.runId === item.runId;
    if (!isSeenAgain(outcome) || (isOfSameRun && stored.restsOn === (item.restsOn ?? null))) continue;
    const origin = `${item.runId} ${item.restsOn}`;
    seenAgain.set(origin, [...(seenAgain.get(origin) ?? []), item]);
  }
  for (const items of seenAgain.values()) touch(repo, items);
}

const isSeenAgain = (outcome: keyof FindingCounts) => outcome === 'unchanged' || outcome === 'keptAccepted';

function* resolveMissing(
  repo: RepoContext,
  scope: FindingsWrite,
  found: ReadonlySet<string>,
  counts: FindingCounts,
): Steps<void> {
  for (let last = 0; ; ) {
    const open = openFindingsOfScope(repo.db, scope, last);
    for (const finding of open.filter(({ fingerprint }) => !found.has(fingerprint))) {
      resolveFinding(repo, finding);
      counts.resolved++;
    }
    if (open.length < LOOKED_AT_ONCE) return;
    last = open.at(-1)?.place ?? last;
    yield;
  }
}

const findingsByFingerprint = (db: Db, fingerprints: readonly string[]): Map<string, FindingRow> =>
  new Map(
    db
      .select()
      .from(findings)
      .where(inList(findings.fingerprint, fingerprints))
      .all()
      .map((row) => [row.fingerprint, row]),
  );

/** What may wait amid a year may not at its end. */
const DUE_AT_YEARS_END = ['kapanis', 'enflasyon'];

/**
 * What a user accepted in a shorter part of the same year, by its key: whoever loads his books each month explains it once.
 * The longest of these parts knows what he said last.
 */
function acceptedBefore(db: Db, [first, ...others]: readonly FindingInput[]): Map<string, FindingRow> {
  const { companyId, periodId, sourceType, scopeKey } = first ?? {};
  const period = periodId && db.select().from(fiscalPeriods).where(eq(fiscalPeriods.id, periodId)).get();
  if (!first || !companyId || !period || !sourceType) return new Map();
  if (DUE_AT_YEARS_END.includes(sourceType) && companyYears(db, companyId).closesYear(period))
    return new Map();
  const rows = db
    .select({ finding: findings })
    .from(findings)
    .innerJoin(fiscalPeriods, eq(fiscalPeriods.id, findings.periodId))
    .where(
      and(
        eq(findings.companyId, companyId),
        eq(fiscalPeriods.companyId, companyId),
        gte(fiscalPeriods.startDate, period.startDate),
        lt(fiscalPeriods.endDate, period.endDate),
        notOfArchivedPeriod(findings.periodId),
        eq(findings.sourceType, sourceType),
        eq(findings.scopeKey, scopeKey ?? ''),
        eq(findings.status, 'kabul'),
        inList(
          findings.itemKey,
          [first, ...others].flatMap(({ itemKey }) => itemKey ?? []),
        ),
      ),
    )
    .orderBy(fiscalPeriods.endDate)
    .all();
  return new Map(rows.map(({ finding }) => [finding.itemKey ?? '', finding]));
}

const GROWTH = 2;

const figuresSchema = z
  .array(
    z.object({
      label: z.string(),
      figure: z.object({ value: z.string().nullable(), unit: z.string().optional() }),
    }),
  )
  .catch([]);

type Told = Pick<FindingInput, 'figuresJson' | 'title' | 'description'>;

/** "1.234,56 ₺" in a sentence. */
const LIRA = /(\d[\d.]*,\d\d)\s?₺/;

/** The amount in lira that a finding is about stands first: among its figures, in its title, or in its first line. */
function amountOf({ figuresJson, title, description = '' }: Told, label?: string) {
  const amounts = figuresSchema
    .parse(parseJson(figuresJson ?? ''))
    .filter(({ figure }) => figure.unit === 'para');
  const found = amounts.find((one) => one.label === label) ?? amounts[0];
  if (found) return { label: found.label, value: readDecimal(found.figure.value)?.abs() ?? null };
  const [firstLine = ''] = description.split('\n');
  const [, text] = LIRA.exec(title) ?? LIRA.exec(firstLine) ?? [];
  return { value: text ? readDecimal(text.replaceAll('.', '').replace(',', '.')) : null };
}

/** The provisions that the advice names: "md. 376/2". */
const provisionsOf = ({ action }: Pick<FindingInput, 'action'>) => action?.match(/md\. ?\d[\w/-]*/g)?.join();

/** What a user accepted is no longer what there is: it is graver, another duty, or of twice the amount. */
function outgrew(accepted: FindingRow, item: FindingInput): boolean {
  const rank = (severity: FindingRow['severity']) => FINDING_SEVERITIES.indexOf(severity);
  const graver = rank(accepted.severity) - rank(item.severity);
  if (graver > 0) return true;
  const [duty, newDuty] = [provisionsOf(accepted), provisionsOf(item)];
  if (!graver && duty && newDuty && duty !== newDuty) return true;
  const before = amountOf(accepted);
  const now = amountOf(item, before.label);
  return Boolean(before.value && now.value?.gt(before.value) && now.value.gte(before.value.times(GROWTH)));
}

/** One that was accepted in a shorter part of its year stays so, with what was accepted, until it outgrows that. */
function addFinding(repo: RepoContext, item: FindingInput, accepted: FindingRow | undefined) {
  const seen = { firstSeen: repo.now, lastSeen: repo.now };
  if (!accepted || outgrew(accepted, item)) {
    saveWithHistory(findings, { ...item, ...seen }, repo, 'Bulgu üretildi');
    return 'created';
  }
  const { severity, title, description, action, basis, figuresJson, status, acceptedReason } = accepted;
  const as = { severity, title, description, action, basis, figuresJson, status, acceptedReason };
  saveWithHistory(findings, { ...item, ...as, ...seen }, repo, 'Yılın önceki döneminde kabul edilmişti');
  return 'keptAccepted';
}

function writeFinding(
  repo: RepoContext,
  item: FindingInput,
  known: FindingRow,
  { reopenResolved = true, areDuties }: Pick<FindingsWrite, 'reopenResolved' | 'areDuties'>,
): Exclude<keyof FindingCounts, 'resolved'> {
  const { id, version, status } = known;
  const found = { ...item, id, version, lastSeen: repo.now };
  const reopen = (reason: string) => {
    const reopened = {
      ...found,
      status: 'acik',
      resolvedAt: null,
      doneReason: null,
      acceptedReason: null,
      reopenedAt: repo.now,
    } as const;
    saveWithHistory(findings, reopened, repo, reason, { action: 'status' });
    return 'reopened' as const;
  };
  if (status === 'kabul')
    return outgrew(known, item)
      ? reopen('Kabul edilen bulgu ağırlaştı ya da başka bir yükümlülük doğurdu')
      : 'keptAccepted';
  if (status === 'cozuldu')
    return reopenResolved && !(areDuties && known.doneReason)
      ? reopen('Çözülen bulgu yeniden ortaya çıktı')
      : 'keptAccepted';
  if (contentChanged(known, item)) {
    saveWithHistory(findings, found, repo, 'Bulgu içeriği güncellendi');
    return 'updated';
  }
  return 'unchanged';
}

/** Regular analyses find the same again and again; that alone makes no new version. */
function touch({ db, now: lastSeen }: RepoContext, ofOneOrigin: readonly FindingInput[]): void {
  const [{ runId = null, restsOn = null } = {}] = ofOneOrigin;
  const known = ofOneOrigin.map(({ fingerprint }) => fingerprint);
  db.update(findings).set({ lastSeen, runId, restsOn }).where(inList(findings.fingerprint, known)).run();
}

/**
 * Findings under another key of the same source were written by others and stay theirs: an analysis run, which has no
 * key, must not close what the audit desk found in the same period.
 */
const openFindingsOfScope = (
  db: Db,
  { companyId, periodId, sourceType, scopeKey }: FindingsWrite,
  after: number,
) => {
  const place = sql<number>`${findings}.rowid`;
  return db
    .select({ place, id: findings.id, version: findings.version, fingerprint: findings.fingerprint })
    .from(findings)
    .where(
      and(
        sameOrEmpty(findings.companyId, companyId),
        sameOrEmpty(findings.periodId, periodId),
        eq(findings.sourceType, sourceType),
        eq(findings.scopeKey, scopeKey),
        eq(findings.status, 'acik'),
        gt(place, after),
      ),
    )
    .orderBy(place)
    .limit(LOOKED_AT_ONCE)
    .all();
};

function resolveFinding(repo: RepoContext, { id, version }: Pick<FindingRow, 'id' | 'version'>): void {
  const resolved = { id, version, status: 'cozuldu', resolvedAt: repo.now } as const;
  saveWithHistory(findings, resolved, repo, 'Yeniden üretimde bu bulgu gelmedi', { action: 'status' });
}

/**
 * Comparisons that were made since a trial balance came are part of what is withdrawn with its run. Whatever they find
 * again belongs to no withdrawn run any more.
 */
export const giveComparisonsToRun = (
  db: Db,
  { id: runId, companyId, periodId }: { id: string; companyId: string; periodId: string },
  since: string,
): void =>
  void db
    .update(findings)
    .set({ runId })
    .where(
      and(
        ofPeriod(findings, companyId, periodId),
        inList(findings.sourceType, ['karsilastirma', 'mizan_yevmiye']),
        gte(findings.lastSeen, since),
      ),
    )
    .run();

/** The scopes of a source, beginning with the prefix, in which findings are open that name none of the lines. */
export const openScopeKeys = (
  db: Db,
  { companyId, periodId, sourceType }: { companyId: string; periodId: string; sourceType: string },
  prefix: string,
  lines: readonly string[] = [],
): string[] => {
  const open = db
    .select({ scopeKey: findings.scopeKey, figuresJson: findings.figuresJson })
    .from(findings)
    .where(
      and(
        ofPeriod(findings, companyId, periodId),
        eq(findings.sourceType, sourceType),
        startsWith(findings.scopeKey, prefix),
        eq(findings.status, 'acik'),
      ),
    )
    .all();
  // A figure's label begins with its line.
  const labels = lines.map((line) => JSON.stringify(`${line} · `).slice(0, -1));
  const named = new Set(
    open.flatMap(({ scopeKey, figuresJson }) =>
      labels.some((label) => figuresJson.includes(label)) ? scopeKey : [],
    ),
  );
  return [...new Set(open.map(({ scopeKey }) => scopeKey))].filter((scopeKey) => !named.has(scopeKey));
};

const keysSchema = z.array(z.string()).catch([]);

/**
 * Notes that a source has judged a period, but for the keys that it couldn't judge. What an earlier run could judge there
 * stays judged: books that are closed by now show less than those before.
 */
export function markJudged(
  db: Db,
  scope: Pick<
    typeof findingScopes.$inferInsert,
    'companyId' | 'sourceType' | 'scopeKey' | 'periodId' | 'runId'
  >,
  unjudged: readonly string[],
): void {
  const { companyId, sourceType, scopeKey, periodId, runId } = findingScopes;
  const earlier =
    unjudged.length > 0 &&
    db
      .select({ unjudged: findingScopes.unjudged })
      .from(findingScopes)
      .where(
        and(
          eq(companyId, scope.companyId),
          eq(sourceType, scope.sourceType),
          eq(scopeKey, scope.scopeKey),
          eq(periodId, scope.periodId),
          notOfWithdrawnRun(runId),
        ),
      )
      .get();
  const never = earlier ? new Set(keysSchema.parse(parseJson(earlier.unjudged ?? '[]'))) : null;
  const left = never ? unjudged.filter((key) => never.has(key)) : unjudged;
  const judged = { runId: scope.runId ?? null, unjudged: left.length ? JSON.stringify(left) : null };
  db.insert(findingScopes)
    .values({ id: newId(), ...scope, ...judged })
    .onConflictDoUpdate({ target: [companyId, sourceType, scopeKey, periodId], set: judged })
    .run();
}
