/*
 * Runs a fixed list of compliance tests over one period and returns one result per test, in list
 * order. Each test gets its own parameter reader, so its result can list the legal values asked
 * for through that reader beside the verdict.
 */
import { ParameterReader } from '#shared/parametre/reader.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { DEFERRAL_TEST } from './tests/deferral.ts';
import { CAPITAL_LOSS_TEST, FINANCING_EXPENSE_TEST, THIN_CAP_TEST } from './tests/equity-tests.ts';
import { TENDER_TEST } from './tests/tender.ts';
import { judgeBy, type TestedPeriod } from './tests/test.ts';

const TESTS = [CAPITAL_LOSS_TEST, THIN_CAP_TEST, FINANCING_EXPENSE_TEST, TENDER_TEST, DEFERRAL_TEST];

/** Each result names every legal value that its test asked for. */
export const runComplianceTests = (
  period: TestedPeriod,
  parameters: ParameterSet | null | undefined,
  asOf: string,
) =>
  TESTS.map(({ evaluate, ...test }) => {
    const readerOf = () => new ParameterReader(parameters, asOf);
    const ask = readerOf();
    // Properties evaluate in written order: judgeBy has to finish asking before refs() is read.
    return { ...test, ...judgeBy({ evaluate }, period, readerOf, ask), parameterRefs: ask.refs() };
  });

export type ComplianceResult = ReturnType<typeof runComplianceTests>[number];
