/*
 * Builds the list of reports that can be saved from the statements screen and passes it to the
 * shared report button. The list starts with the statement on screen, followed by the full set and
 * the direct cash flow, which has its own report code. The screen's comparison and switches travel
 * along as parameters, so the first report follows what the user sees.
 */
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { RaporSecenegi } from '#kit/report/settings.ts';
import { STATEMENT_REPORT_TITLES } from '#shared/analiz/tablolar/report/options.ts';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import { DIRECT_CASHFLOW_REPORT_CODE, FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { StatementPrefs, StatementTab } from './preferences.ts';

interface Props {
  run: AnalysisRunSummary;
  compareRunId: string | null;
  tab: StatementTab;
  prefs: StatementPrefs;
}

/** Offers first the statement that is on the screen, with the screen's comparison and switches. */
export function StatementsReportButton({ run, compareRunId, tab, prefs }: Props) {
  const code = FINANCIAL_STATEMENTS_REPORT_CODE;
  // The direct cash flow gets these three ids alone, without the comparison or the display
  // switches.
  const ofRun = { sirket: run.companyId, donem: run.periodId, calistirma: run.id };
  // `gorunum` follows the balance sheet's preference on whichever tab the user is: `t-bilanco`
  // gives `t`, any other view gives `liste`.
  const params = {
    ...ofRun,
    karsilastirma: compareRunId,
    gorunum: prefs.bilanco === 't-bilanco' ? 't' : 'liste',
    altHesaplar: prefs.altHesaplar,
    sifirGizle: prefs.sifirGizle,
  };
  // The spread tab adds no entry of its own, so there the list begins with the full set.
  const shown: RaporSecenegi[] =
    tab === 'spread'
      ? []
      : [{ code, baslik: STATEMENT_REPORT_TITLES[tab], params: { ...params, tablo: tab } }];
  return (
    <RaporAlDugmesi
      code={code}
      baslik="Mali tablolar raporu"
      size="sm"
      params={params}
      secenekler={[
        ...shown,
        { code, baslik: 'Tüm mali tablolar', aciklama: 'Bilanço, gelir, nakit ve diğerleri' },
        {
          code: DIRECT_CASHFLOW_REPORT_CODE,
          baslik: 'Doğrudan nakit akış',
          aciklama: 'Banka ekstrelerinden',
          params: ofRun,
        },
      ]}
    />
  );
}
