/*
 * Shapes the result of computeHesapRisk into the objects that the client receives: money becomes
 * minor units, other decimals become text, and codes get their labels. scanDto serves the list and
 * keeps its last scan for each database, while accountDetailDto computes the result again because
 * it needs lines and evidence that list rows don't have. Both are generators that yield between
 * portions of work, so the caller has to drive them to the end and may pause in between. The
 * database can change during such a pause.
 */
import { hesapRiskCatalog, ruleDto } from '#engine/denetim/hesap-risk/catalog.ts';
import type { ScanLine } from '#engine/denetim/hesap-risk/context.ts';
import { PARAMETER_SCREEN } from '#engine/denetim/hesap-risk/rule.ts';
import type { ScanResult, ScoredAccount, ScoredHit } from '#engine/denetim/hesap-risk/scan.ts';
import { reclassificationOf } from '#shared/analiz/tablolar/balance/adjusted.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type {
  HesapRiskAccount,
  HesapRiskDetail,
  HesapRiskScan,
  HesapRiskSummary,
} from '#shared/contracts/denetim/hesap-risk.ts';
import type { Steps } from '#shared/data/steps.ts';
import { forEachInSteps } from '#shared/data/steps.ts';
import {
  HESAPRISK_BAND_LABELS,
  HESAPRISK_DISCLAIMER,
  HESAPRISK_GENEL_ESIK,
  HESAPRISK_PUAN_TAVANI,
  HESAPRISK_SEVERITY_LABELS,
  hesapRiskFormulaText,
  RULE_STATUS_LABELS,
} from '#shared/denetim/hesap-risk/scoring.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { type Decimal, decimalText } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { periodMonthsOf } from '#shared/sirket/periods/period-length.ts';
import { runSummary } from '../../analiz/context/summaries.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { userNames } from '../../db/stores/users/users.ts';
import { computeHesapRisk, hesapRiskState, readOverdue368Mark } from './compute.ts';

/**
 * Limits only the lines that are sent; evidenceCount still tells how many there are.
 */
const EVIDENCE_LINES_SHOWN = 100;
const ADJUSTED_VIEW_NOTE =
  'Düzeltilmiş görünüm, ters bakiyeli alt hesapları bilançonun karşı tarafında gösterir; muhasebe kayıtlarını ve puanı değiştirmez.';

/**
 * The balance loses its sign here, so side must travel with it. Hits are cut down to code, name
 * and severity; their evidence is left to hitDetail.
 */
const accountRow = ({
  code,
  name,
  klass,
  group,
  mainCode,
  net,
  side,
  exposure,
  score,
  band,
  hits,
  notApplicable,
}: ScoredAccount): HesapRiskAccount => ({
  code,
  name,
  klass,
  group,
  mainCode,
  side,
  score,
  band,
  balanceMinor: decimalToMinor(net.abs()),
  exposureShare: decimalText(exposure.share),
  multiplier: decimalText(exposure.multiplier),
  hits: hits.map(({ rule, severity }) => ({ code: rule.code, name: rule.name, severity })),
  missingCount: notApplicable.length,
  missingRules: notApplicable.map(({ ruleCode }) => ruleCode),
});

/**
 * weightBase, bands and top are taken out before the rest is spread, because they hold decimals or
 * full accounts and must not reach the client raw. They return converted below.
 */
const summaryDto = ({
  summary: { weightBase, bands, top, ...summary },
  totals,
}: ScanResult): HesapRiskSummary => ({
  ...summary,
  bands: bands.map((row) => ({
    ...row,
    label: HESAPRISK_BAND_LABELS[row.band],
    balanceShare: decimalText(row.balanceShare),
  })),
  top: top.map(accountRow),
  weightBaseMinor: decimalToMinor(weightBase),
  aktifMinor: decimalToMinor(totals.aktif),
});

/**
 * Tells how far the legal parameters of the scan can be relied on. There are three cases: none
 * used, some not yet approved, all approved. With five used and two of them in a status other than
 * ONAYLI, the text says that two of five need confirming and names the screen for it.
 */
function parameterNote(used: ScanResult['parametersUsed']): string {
  const general = 'eşikleri genel eşiktir (sektör verisi bulunmuyor).';
  if (!used.length)
    return `Taramada yasal parametre kullanılamadı; kanuni oran isteyen kurallar (KDV, örtülü sermaye, TTK 376, adat) hesaplanamadı olarak işaretlenir. Kural ${general}`;
  const open = used.filter(({ status }) => status !== 'ONAYLI').length;
  return open
    ? `Taramada kullanılan ${used.length} yasal parametreden ${open} tanesi doğrulanmalı durumdadır; ${PARAMETER_SCREEN} ekranından onaylayın. Kural ${general}`
    : `Taramada kullanılan ${used.length} yasal parametre onaylıdır; kural ${general}`;
}

/** The last one: its other pages are there at once until something that it read has changed. */
const lastScan = new WeakMap<Db, { state: string; scan: HesapRiskScan }>();

/**
 * Keeps one scan for each database, so a scan with another state replaces it. The WeakMap lets the
 * entry go together with its database object.
 */
export function* scanDto(db: Db, run: AnalysisRunRow): Steps<HesapRiskScan> {
  // Has to be read before the scan starts. If something changes while newScan is paused, the
  // result is filed under the old state and the next call scans again; a state read afterwards
  // would pass the outdated result off as current.
  const state = hesapRiskState(db, run);
  const last = lastScan.get(db);
  const scan = last?.state === state ? last.scan : yield* newScan(db, run);
  lastScan.set(db, { state, scan });
  // The run summary is read anew even for a kept scan. The copy is shallow: accounts, rules and
  // the other lists are shared with the kept scan, so callers must not change them in place.
  return { ...scan, run: runSummary(db, run) };
}

function* newScan(db: Db, run: AnalysisRunRow): Steps<HesapRiskScan> {
  // There may be no result, for which emptyReason can give the cause. Every field below then falls
  // back to an empty list, null, false or an empty text, so the client gets the same shape either
  // way.
  const { applicability, emptyReason, previousLabel, result } = yield* computeHesapRisk(db, run);
  const accounts: HesapRiskAccount[] = [];
  // Thousands of rows are converted in portions, which gives the caller a chance to pause between
  // them.
  yield* forEachInSteps(result?.accounts ?? [], (account) => accounts.push(accountRow(account)));
  const used = result?.parametersUsed ?? [];
  return {
    applicability,
    emptyReason,
    previousLabel,
    accounts,
    run: runSummary(db, run),
    applicable: applicability.status !== 'uygulanmaz',
    summary: result && summaryDto(result),
    rules: (result?.rules ?? []).map((rule) => ({ ...rule, statusLabel: RULE_STATUS_LABELS[rule.status] })),
    catalog: hesapRiskCatalog(),
    formulaText: hesapRiskFormulaText(),
    disclaimer: HESAPRISK_DISCLAIMER,
    generalThresholdBadge: HESAPRISK_GENEL_ESIK,
    parametersVerified: result?.parametersVerified ?? false,
    parameterNote: parameterNote(used),
    parameters: used.map((parameter) => ({ ...parameter, value: decimalText(parameter.value) })),
    months: periodMonthsOf(result?.months),
    hasMovementTotals: result?.hasMovementTotals ?? false,
    hasPrevious: Boolean(result?.previousOf),
    packVersion: result?.packVersion ?? '',
  };
}

/**
 * Keeps an unknown amount apart from zero: null or undefined gives null, while a decimal of zero
 * is an object, hence truthy, and gives 0.
 */
const optionalMinor = (amount: Decimal | null | undefined) => (amount ? decimalToMinor(amount) : null);

/**
 * Balances are there for every line, but the movement totals may be missing from the trial balance
 * and then stay null.
 */
const balancesOf = (line: ScanLine) => ({
  debitBalanceMinor: decimalToMinor(line.debitBalance),
  creditBalanceMinor: decimalToMinor(line.creditBalance),
  debitTotalMinor: optionalMinor(line.debitTotal),
  creditTotalMinor: optionalMinor(line.creditTotal),
});

/**
 * Joins the texts of the rule with what the scan found for this account: severity, points,
 * diagnosis and the lines that support the hit.
 */
function hitDetail(
  { byCode, previousOf }: ScanResult,
  account: ScoredAccount,
  found: ScoredHit,
): HesapRiskDetail['hits'][number] {
  const {
    code,
    name,
    treatment,
    documents,
    basis,
    thresholdText,
    thresholdSource,
    generalThreshold,
    related,
  } = ruleDto(found.rule);
  const { severity, basePoints, diagnosis } = found;
  // The account's own line comes first, and the Set drops repeats while keeping the order. For
  // account 1201 with evidence codes 1201 and 102 this gives the lines of 1201 and 102; a code
  // without a line in byCode adds nothing.
  const supporting = [...new Set([account.code, ...found.evidenceCodes])].flatMap(
    (known) => byCode.get(known) ?? [],
  );
  return {
    ruleCode: code,
    ruleName: name,
    severity,
    basePoints,
    diagnosis,
    treatment,
    documents,
    basis,
    thresholdText,
    thresholdSource,
    generalThreshold,
    related,
    severityLabel: HESAPRISK_SEVERITY_LABELS[severity],
    multiplier: decimalText(account.exposure.multiplier),
    contribution: decimalText(found.contribution),
    suggestions: [...found.suggestions],
    evidence: { ...found.evidence },
    evidenceCount: supporting.length,
    evidenceLines: supporting.slice(0, EVIDENCE_LINES_SHOWN).map((line) => ({
      code: line.code,
      name: line.name,
      ...balancesOf(line),
      previousNetMinor: optionalMinor(previousOf?.(line.code)?.net),
    })),
  };
}

/**
 * Lists the moves to the other side of the balance sheet for one account and its subaccounts.
 * Lines for which reclassificationOf gives nothing are dropped.
 */
function adjustedViewDto(lines: readonly ParsedMizanLine[], code: string): HesapRiskDetail['adjusted'] {
  const moves = lines.flatMap((line) => reclassificationOf(line) ?? []);
  // The dot added to both codes makes the match end at a level: for 120, "120.01." begins with
  // "120." and is taken, while "1201." is not. runReclassificationCount counts the moves of the
  // whole run, not just those listed.
  return {
    available: lines.length > 0,
    items: moves
      .filter(({ sourceCode }) => `${sourceCode.trim()}.`.startsWith(`${code}.`))
      .map(({ sourceCode, sourceName, rule, amount }) => ({
        sourceCode,
        sourceName,
        ...rule,
        amountMinor: decimalToMinor(amount),
      })),
    runReclassificationCount: moves.length,
    note: ADJUSTED_VIEW_NOTE,
  };
}

/**
 * Without an account, as after marking, applicable is false. With one, it must belong to 368 and
 * have a credit balance, for only a debt can be overdue.
 */
export function overdue368Dto(
  db: Db,
  run: AnalysisRunRow,
  account?: ScoredAccount,
): HesapRiskDetail['overdue368'] {
  // markedBy is taken out because it holds a user id; it is sent as the user's name, as the bare
  // id if no name is known, or empty if nobody has marked.
  const { markedBy, ...mark } = readOverdue368Mark(db, run);
  return {
    ...mark,
    applicable: account?.mainCode === '368' && account.side === 'alacak',
    markedBy: markedBy && (userNames(db).get(markedBy) ?? markedBy),
    periodLabel: run.periodLabel,
  };
}

export function* accountDetailDto(db: Db, run: AnalysisRunRow, code: string): Steps<HesapRiskDetail> {
  const { result, emptyReason, lines } = yield* computeHesapRisk(db, run);
  // Two failures are kept apart: a run that couldn't be scanned at all, explained by emptyReason,
  // and a scanned run that has no such account.
  if (!result)
    throw new ZvError('DOGRULAMA', emptyReason ?? 'Bu çalıştırma için hesap risk taraması yapılamadı.');
  const account = result.byCode.get(code);
  if (!account) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Bu hesap seçili çalıştırmanın mizanında'));
  // One more chance to pause, between computing the run and building the detail.
  yield;
  // Share and multiplier below are taken from this row, so the detail shows the same text as the
  // list.
  const row = accountRow(account);
  const { rawScore, capped, score, band, notApplicable } = account;
  return {
    run: runSummary(db, run),
    account: row,
    balance: { netMinor: decimalToMinor(account.net), ...balancesOf(account) },
    exposure: {
      share: row.exposureShare,
      multiplier: row.multiplier,
      note: account.exposure.note,
      aktifMinor: decimalToMinor(result.totals.aktif),
    },
    hits: account.hits.map((found) => hitDetail(result, account, found)),
    notApplicable,
    score: {
      raw: decimalText(rawScore),
      cap: HESAPRISK_PUAN_TAVANI.value,
      capped,
      total: score,
      band,
      bandLabel: HESAPRISK_BAND_LABELS[band],
    },
    formulaText: hesapRiskFormulaText(),
    disclaimer: HESAPRISK_DISCLAIMER,
    adjusted: adjustedViewDto(lines, code),
    overdue368: overdue368Dto(db, run, account),
  };
}
