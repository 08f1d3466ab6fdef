/*
 * Puts the journal content into the common analysis page, which supplies the run to show.
 */
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { YevmiyeIcerik } from './yevmiye-icerik.tsx';

const DESCRIPTION =
  'Aktarımda saklanan yevmiye satırları: kasa (100) hesabının günlük hareketi ve bulguları, defteri kebir bakiye yürüyüşü, tüm fişler ve mizanla tutarlılık. Salt okunur.';

/**
 * The run's id is the key, so another run starts with a fresh tab and fresh filters.
 */
export function YevmiyeKasaPage() {
  return (
    <AnalysisPage title="Yevmiye ve Kasa Analizi" description={DESCRIPTION}>
      {(run) => <YevmiyeIcerik key={run.id} companyId={run.companyId} periodId={run.periodId} />}
    </AnalysisPage>
  );
}
