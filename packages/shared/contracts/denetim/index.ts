/*
 * Joins the procedure lists of six areas into one tuple; a procedure left out of its area's own
 * list is left out here too.
 */
import { auditRecordContracts } from './audit-records.ts';
import { auditRiskContracts } from './audit-risk.ts';
import { bulguContracts } from './bulgu.ts';
import { hesapRiskContracts } from './hesap-risk.ts';
import { kpiAlarmContracts } from './kpi-alarm.ts';
import { riskZinciriContracts } from './risk-zinciri.ts';

export const denetimOperations = [
  ...bulguContracts,
  ...auditRiskContracts,
  ...auditRecordContracts,
  ...hesapRiskContracts,
  ...kpiAlarmContracts,
  ...riskZinciriContracts,
] as const;
