/*
 * Turns severe open findings into alerts, one for each company. A scan makes two passes: the first
 * groups the findings by company, raises or refreshes the alert through upsertAlert and notes the
 * company; the second resolves the watched alerts of companies that were not noted. The second
 * pass needs the first to be complete, or alerts that still hold would be closed.
 */
import type { Steps } from '#shared/data/steps.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { FindingSeverity } from '../../db/schema/index.ts';
import { listWatchedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { severeOpenFindings } from '../../db/stores/bulgu/findings.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { AlertScanner } from '../alert-service.ts';
import { ALERTS_AT_ONCE, upsertAlert } from '../raise.ts';

const BODY =
  'Risk Masası bulguları önem sırasıyla listeler; her bulgunun yanında ne yapılacağı, dayanağı ve kaynağı yazar. Bulguyu çözdüğünüzde ya da gerekçesiyle kabul ettiğinizde bu uyarı kendiliğinden kapanır.';

/**
 * A count of zero drops out along with its word: 2 and 3 give "2 kritik ve 3 yüksek önemli", 0 and
 * 1 give "1 yüksek önemli".
 */
function summary(findings: readonly { severity: FindingSeverity }[]): string {
  const countOf = (wanted: FindingSeverity) => findings.filter(({ severity }) => severity === wanted).length;
  const [kritik, yuksek] = [countOf('kritik'), countOf('yuksek')];
  const parts = [kritik && `${kritik} kritik`, yuksek && `${yuksek} yüksek önemli`];
  return parts.filter(Boolean).join(' ve ');
}

/** Keeps one alert for each company with open findings that need attention; gives the number of new ones. */
export function* bulguAlarmlariniTara(repo: RepoContext): Steps<number> {
  let opened = 0;
  const concerned = new Set<string | null>();
  for (const [companyId, findings] of Map.groupBy(
    severeOpenFindings(repo.db),
    (finding) => finding.companyId,
  )) {
    // Hands control back before the first company and again after every 25 noted ones, so that a
    // long scan comes in portions.
    if (concerned.size % ALERTS_AT_ONCE === 0) yield;
    const company = getCompany(repo.db, companyId);
    if (!company) continue;
    concerned.add(companyId);
    const alert = {
      kind: 'bulgu',
      entityTable: 'findings',
      entityId: companyId,
      companyId,
      severity: findings.some(({ severity }) => severity === 'kritik') ? 'kritik' : 'uyari',
      title: `${company.code} · açık ${summary(findings)} bulgu var`,
      body: BODY,
      causes: findings.map(({ id }) => id).join(' '),
    } as const;
    opened += upsertAlert(repo, alert, 'Alarm taraması: bulgu sayıları güncellendi');
  }
  // An entity id here is the company's id. A company that getCompany no longer finds was not noted
  // either, so its alert closes too.
  for (const alert of listWatchedAlerts(repo.db, ['bulgu']))
    if (!concerned.has(alert.entityId))
      resolveAlerts(repo, alert, 'Şirketin açık kritik ve yüksek bulgusu kalmadı');
  return opened;
}

export const findingsAlertScanner = (): AlertScanner => ({
  id: 'bulgu',
  title: 'Denetim bulguları taraması',
  scan: bulguAlarmlariniTara,
});
