import { AnalysisPage } from '../frame/analysis-page.tsx';
import { ScoreContent } from './score-content.tsx';

const DESCRIPTION =
  'Finansal sağlık puanının bileşenleri ve en etkili üç hamle; veri güven skorunun kırılımı ve artırma önerileri. Oran adına tıklayınca oranın bilgisi bu ekrandan çıkmadan açılır.';

export function SaglikSkoruPage() {
  return (
    <AnalysisPage title="Sağlık ve Güven Skoru" description={DESCRIPTION} ornek="saglik">
      {({ id, companyId }) => <ScoreContent key={id} runId={id} companyId={companyId} />}
    </AnalysisPage>
  );
}
