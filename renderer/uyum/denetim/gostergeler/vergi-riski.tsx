/*
 * Puts one of three sections of the tax risk screen, chosen by the caller through bolum, inside a
 * page frame that supplies the run. The frame hands that run to two functions, one for the header
 * action and one for the body. Only the chosen section is mounted, so the signal and Benford
 * queries are made just where their results are shown. The defence section loads nothing itself;
 * it offers a report and a way to the summary tab.
 */
import { Fragment } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import type { UyumRun } from '#shared/contracts/uyum/run.ts';
import { TAX_RISK_REPORT_CODE, UYUM_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { TAX_RISK_DEFS } from '#shared/uyum/tax-risk/definitions.ts';
import { Answered } from '../../../analiz/frame/answered.tsx';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { UyumRunPage } from '../../frame/run-page.tsx';
import { useOpenTab } from '../frame/scope.ts';
import { Benford } from './benford.tsx';
import { Signals } from './signals.tsx';

/**
 * Counted from the definitions, so the sentences in Defence stay right when a signal is added or
 * removed.
 */
const SIGNAL_COUNT = Object.keys(TAX_RISK_DEFS).length;

/**
 * The keys also form the type of bolum. A new section needs a text here and a branch in
 * VergiRiskiPage; with the text alone the body would stay blank.
 */
const BOLUM_ACIKLAMALARI = {
  gostergeler: 'Mizandan okunan inceleme göstergeleri: teşhis, tedavi ve hazırlanacak belgeler.',
  benford:
    'Tutarların ilk haneleri beklenen dağılımla karşılaştırılır; sapma tek başına hata kanıtı değildir.',
  savunma: 'İnceleme başlamadan önce hazır tutulacak dosya.',
};

export function VergiRiskiPage({ bolum }: { bolum: keyof typeof BOLUM_ACIKLAMALARI }) {
  // The fragment's key remounts the section when the run changes, so state such as Benford's
  // chosen basis isn't carried over to another run.
  return (
    <UyumRunPage
      title="Vergi İnceleme Riski"
      description={BOLUM_ACIKLAMALARI[bolum]}
      screen="vergi-riski"
      degerlendirme={TAX_RISK_REPORT_CODE}
      actions={(run) =>
        bolum === 'gostergeler' && (
          <RaporAlDugmesi
            code={TAX_RISK_REPORT_CODE}
            params={runReportParams(run)}
            baslik="Vergi inceleme riski raporu"
          />
        )
      }
    >
      {(run) => (
        <Fragment key={run.id}>
          {bolum === 'gostergeler' && <SignalsOfRun runId={run.id} />}
          {bolum === 'benford' && <Benford runId={run.id} />}
          {bolum === 'savunma' && <Defence run={run} />}
        </Fragment>
      )}
    </UyumRunPage>
  );
}

/**
 * A component of its own because the run id is known only inside the frame's render function, and
 * the query hook needs a component that mounts with its section.
 */
function SignalsOfRun({ runId }: { runId: string }) {
  return (
    <Answered query={useApiQuery('uyum.vergiRiski', { runId })} what="İnceleme göstergeleri">
      {(view) => <Signals view={view} />}
    </Answered>
  );
}

/**
 * Its report has a different code from the one in the signals section, though both take their
 * parameters from the run.
 */
function Defence({ run }: { run: UyumRun }) {
  const openTab = useOpenTab();
  return (
    <>
      <Card
        title="Denetime hazırlık dosyası"
        description={`Ayrıntılı denetim savunma dosyası: ${SIGNAL_COUNT} göstergenin tablosu ve kanıt satırları, Benford rakam tablosu, uyum testleri, beyanname uyarıları ve gösterge başına hazırlanacak belge kontrol listesi.`}
        actions={
          <RaporAlDugmesi
            size="sm"
            code={UYUM_REPORT_CODE}
            params={runReportParams(run)}
            baslik="Denetim savunma dosyası"
          />
        }
      >
        <p className="text-sm">
          Yönetici özeti biçimindeki rapor için “İnceleme göstergeleri” sekmesindeki “Rapor al” düğmesini
          kullanın. İki raporda da teşhis, tedavi ve hazırlanacak belgeler program yorumudur; isterseniz
          rapora dahil etmeyebilirsiniz.
        </p>
      </Card>
      <Card
        title="Denetim Riski Merkezi'nde VDK / GİB puanı"
        description={`Denetime takılma dikkat puanı (VDK ve GİB bakışı, 0–100) ve nasıl hesaplandığı tek yerde, Denetim Riski Merkezi'nde gösterilir. Bu ekrandaki ${SIGNAL_COUNT} gösterge o puanın girdilerindendir.`}
        actions={
          <Button size="sm" variant="outline" onClick={() => openTab('ozet')}>
            Denetim riski özetinde aç
          </Button>
        }
      >
        <p className="text-sm">
          Puan resmî bir risk puanı veya incelemeye alınma olasılığı değildir; senaryo kataloğundan kural
          tabanlı hesaplanır.
        </p>
      </Card>
    </>
  );
}
