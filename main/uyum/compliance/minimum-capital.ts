// The last day for raising the capital to the legal minimum: a stored test doesn't know when it is read.
import { MINIMUM_CAPITAL_CODE, raiseCapitalText } from '#engine/uyum/capital.ts';
import type { CapitalBlock } from '#shared/contracts/uyum/tests.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { companyScanner, type DesiredAlert } from '../../bildirim/company-scanner.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { latestRunsForCompanies } from '../../db/stores/analiz/analysis-runs.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';

/**
 * Alerts begin on the thirtieth day before the last one, that day included: for 31 December, on 1
 * December.
 */
const NOTICE_DAYS = 30;

const lastDayOf = (db: Db, today: string) =>
  new ParameterReader(legalParameterSet(db).set, today).text('ASGARI_SERMAYE_SON_TARIH');

const belowMinimum = ({ testler }: Pick<CapitalBlock, 'testler'>) =>
  testler.find(({ code, status }) => code === MINIMUM_CAPITAL_CODE && status === 'RISKLI');

/**
 * Returns a copy with the advice worded for today and leaves the stored block untouched. If the
 * minimum isn't missed, the same object comes back.
 */
export function capitalAsOf(db: Db, capital: CapitalBlock, today: string): CapitalBlock {
  const test = belowMinimum(capital);
  if (!test) return capital;
  // The old wording stands both in the test and among `oneriler`, where it is found by its text.
  // The copy has to compare with `test.action`, for the new wording would match nothing there.
  const action = raiseCapitalText(lastDayOf(db, today), today);
  return {
    ...capital,
    testler: capital.testler.map((each) => (each === test ? { ...test, action } : each)),
    oneriler: capital.oneriler.map((advice) => (advice === test.action ? action : advice)),
  };
}

function capitalAlerts(db: Db, companyId: string, today: string): DesiredAlert<'asgari-sermaye'>[] {
  const lastDay = lastDayOf(db, today);
  // Without a last day among the parameters nothing can fall due. ISO dates sort as text, so `<`
  // compares days.
  if (!lastDay || today < addDays(lastDay, -NOTICE_DAYS)) return [];
  const run = latestRunsForCompanies(db, [companyId]).get(companyId)?.run;
  const { capital } = run ? resultOf(run) : {};
  const test = capital && belowMinimum(capital);
  if (!test) return [];
  // The last day itself is still in time. After it the alert turns critical and stays for as long
  // as the latest run has the test at risk.
  const late = today > lastDay;
  return [
    {
      kind: 'vade',
      severity: late ? 'kritik' : 'uyari',
      companyId,
      dueDate: lastDay,
      entityTable: 'companies',
      entityId: companyId,
      title: `Asgari sermayeye ulaşmak için son gün ${late ? 'geçti' : 'yaklaşıyor'}`,
      body: `${test.resultText} ${raiseCapitalText(lastDay, today)}`,
    },
  ];
}

export const capitalAlertScanner = (handle: DatabaseHandle): AlertScanner =>
  companyScanner(handle, {
    id: 'asgari-sermaye',
    title: 'Asgari sermaye taraması',
    alertsOf: capitalAlerts,
  });
