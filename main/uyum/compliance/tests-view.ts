/*
 * Assembles the view of a run's compliance tests from stored results and from sections
 * recalculated on the run's balance lines. The stored tests come first, because the thin capital
 * section takes its coefficient from the parameter references of one of them. The balance lines
 * are loaded once and shared by the later sections, and the group debt section in turn needs the
 * finished thin capital view. The work is a generator that yields between the heavy sections, so
 * the order of its steps is also the order of these dependencies.
 */
import type { ComplianceItem, UyumTestlerView, ViewReference } from '#shared/contracts/uyum/tests.ts';
import type { Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { parameterRefStateText } from '#shared/parametre/state.ts';
import { compareText } from '#shared/text/folding.ts';
import {
  COMPLIANCE_DISCLAIMERS,
  complianceStatusOf,
  STATUS_ORDER,
  TTK376_TEMPORARY_EXCLUSION,
} from '#shared/uyum/compliance/status.ts';
import type { SourceRefDto } from '#shared/wire/figure-dto.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import {
  openingForRunInSteps,
  openingMainAccounts,
  runLinesInSteps,
} from '../../analiz/context/related-lines.ts';
import { ofItsBooks, resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listLegalParameterVersions } from '../../db/stores/parametre/legal-parameters.ts';
import { listComplianceResults } from '../../db/stores/uyum/run-results.ts';
import { newerPartnerNotes } from '../related-parties/list.ts';
import { buildAdjustedBalanceView, buildClosingChecksView } from './balance-sections.ts';
import { buildGroupDebtView } from './group-debt.ts';
import { capitalAsOf } from './minimum-capital.ts';
import { currencyNotes, storedRefsOf, toUyumRun } from './run.ts';
import { buildThinCapView } from './thin-cap.ts';

/**
 * Shows a parameter as a source that can be cited. A missing value appears as a dash, and the
 * basis and date are left out when the reference has none.
 */
const sourceOf = (ref: ViewReference): SourceRefDto => ({
  kind: 'parametre',
  id: ref.code,
  table: 'legal_parameters',
  label: `${ref.code} = ${ref.value ?? '—'} (${parameterRefStateText(ref)})${ref.basis ? ` · ${ref.basis}` : ''}`,
  ...(ref.validFrom && { date: ref.validFrom }),
});

/** The tests as the run stored them, what needs attention first. */
export function storedTests(db: Db, runId: string): ComplianceItem[] {
  // The references are parsed once for each row and reused for the version lookup, the sources and
  // the missing list.
  const rows = listComplianceResults(db, runId).map((row) => ({ row, refs: storedRefsOf(row) }));
  const codes = rows.flatMap(({ refs }) => refs.map(({ code }) => code));
  // All versions are fetched in one query for the codes of all tests, instead of one query for
  // each reference. Without codes there is no query at all.
  const versions = codes.length ? listLegalParameterVersions(db, { codes }) : [];
  return rows
    .map(({ row, refs }) => {
      // A reference is linked to a stored version only if code, start date and value all agree. If
      // the value has been changed since the run, the id is null, so the link does not lead to a
      // number the test did not use.
      const parameterRefs = refs.map((ref) => ({
        ...ref,
        parameterId:
          versions.find(
            ({ code, validFrom, value }) =>
              code === ref.code && validFrom === ref.validFrom && value === ref.value,
          )?.id ?? null,
      }));
      // Splits the references by whether the run found them. With one 'ONAYLI' and one 'YOK', the
      // first becomes a source, the second's code goes to missingParameters, and unverified stays
      // false, since it looks only at those found.
      const found = parameterRefs.filter(({ status }) => status !== 'YOK');
      return {
        ...row,
        status: complianceStatusOf(row.status),
        detail: parseWireJson<string[]>(row.detailJson) ?? [],
        parameterRefs,
        sources: found.map(sourceOf),
        missingParameters: refs.filter(({ status }) => status === 'YOK').map(({ code }) => code),
        unverified: found.some(({ status }) => status !== 'ONAYLI'),
      };
    })
    .sort((a, b) => STATUS_ORDER[a.status] - STATUS_ORDER[b.status] || compareText(a.name, b.name));
}

export function* uyumTestlerInSteps(db: Db, run: AnalysisRunRow, now: Date): Steps<UyumTestlerView> {
  const { capital = null, parameters, asOf = '' } = resultOf(run);
  const { ORTULU_SERMAYE: newer } = newerPartnerNotes(db, run);
  // The note goes in front of the stored details of this one test. The item is copied, and its
  // stored status stays as the run left it.
  const items = storedTests(db, run.id).map((item) =>
    newer && item.code === 'ORTULU_SERMAYE' ? { ...item, detail: [newer, ...item.detail] } : item,
  );
  // Null when the test or its reference is absent; the thin capital section then explains that it
  // cannot be calculated.
  const coefficient =
    items
      .find(({ code }) => code === 'ORTULU_SERMAYE')
      ?.parameterRefs.find(({ code }) => code === 'ORTULU_SERMAYE_KATI') ?? null;
  const header = toUyumRun(db, run, 'uyum-testleri');
  const lines = yield* runLinesInSteps(db, run);
  yield;
  // Null stands for no opening balance found, which differs from an opening balance without lines.
  // The thin capital section below does not use these opening lines but its own, read by main
  // account.
  const balances = { lines, openingLines: (yield* openingForRunInSteps(db, run))?.lines ?? null };
  yield;
  const thinCap = yield* buildThinCapView(db, run, coefficient, {
    lines,
    openingLines: yield* openingMainAccounts(db, run),
  });
  yield;
  const adjustedBalance = yield* buildAdjustedBalanceView(balances);
  yield;
  const closingChecks = yield* buildClosingChecksView(db, run, balances);
  yield;
  // A run that stored no capital result keeps null here, and capitalAsOf is not called. Otherwise
  // the stored result is restated for the local date of the given time.
  const capitalToday = capital && capitalAsOf(db, capital, localDateIso(now));
  // The dates are compared as text, which needs year, month, day order. The comparison is strict,
  // so a run dated exactly on validTo no longer gets the note.
  const exclusion = TTK376_TEMPORARY_EXCLUSION.value;
  return ofItsBooks(run, {
    run: header,
    items,
    // It rests on the same debts to related persons as the test.
    capital:
      capitalToday && newer
        ? { ...capitalToday, ozetMetin: `${capitalToday.ozetMetin} ${newer}` }
        : capitalToday,
    thinCap,
    groupDebt: buildGroupDebtView(db, header, coefficient, thinCap, lines),
    adjustedBalance,
    closingChecks,
    parameters: parameters ?? { source: null, count: null, unverified: null },
    hasUnverified: items.some(({ unverified }) => unverified),
    disclaimers: [...currencyNotes(db, run), ...COMPLIANCE_DISCLAIMERS],
    temporaryNote: asOf < exclusion.validTo ? exclusion.text : '',
  });
}
