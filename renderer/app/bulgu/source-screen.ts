/*
 * Maps a finding to the screen where its source can be looked into. The kind of source picks the
 * route, while the run and the reference fill in the search values that open the right tab or
 * record there. The second function builds on the first, drops the label and adds the finding's
 * own company and period.
 */
import type { Place } from '#kit/page/open-screen.ts';
import type { Bulgu } from '#shared/contracts/denetim/bulgu.ts';

interface SourceScreen {
  rota: string;
  params: Readonly<Record<string, string>>;
  ad: string;
}

const AUDIT_RISK = '/uyum/denetim-riski';
const PARAMETER_REF = 'legal_parameters:';

/** Where a finding can be examined. */
export function kaynagaGit({
  sourceType,
  sourceRef,
  runId,
}: Pick<Bulgu, 'sourceType' | 'sourceRef' | 'runId'>): SourceScreen {
  // Without a run the key is left out altogether, so the address carries no empty value. The same
  // id travels as 'calistirma' to most screens that take a run, but as 'kayit' to the VDK and GİB
  // tabs.
  const run: SourceScreen['params'] = runId ? { calistirma: runId } : {};
  // An analysis of audit risk is saved by itself.
  const saved: SourceScreen['params'] = runId ? { kayit: runId } : {};
  const to = (rota: string, ad: string, params: SourceScreen['params'] = {}) => ({ rota, ad, params });
  const dataCheck = to('/veri/saglik', 'Veri Sağlığı › Veri kontrolü', { sekme: 'kontrol' });
  const comparisons = to('/analiz/karsilastirmalar', 'Karşılaştırmalar');
  // The Record type demands an entry for each source type, so a new one doesn't compile until it
  // has a screen. Some entries also read the reference: 'legal_parameters:abc' opens the
  // parameters with kod 'abc', while another prefix, or null, opens them without a choice.
  const screens: Record<Bulgu['sourceType'], SourceScreen> = {
    oran: to('/analiz/oranlar', 'Oranlar ve Yorumlar', run),
    genel: to('/analiz/genel-ozet', 'Genel Özet', run),
    uyum: to('/uyum/uyum-testleri', 'Uyum Testleri', run),
    vergi_riski: to(AUDIT_RISK, 'Denetim riski › İnceleme göstergeleri', { sekme: 'gostergeler', ...run }),
    denetim_vdk: to(AUDIT_RISK, 'Denetim riski › VDK', { sekme: 'vdk', ...saved }),
    denetim_gib: to(AUDIT_RISK, 'Denetim riski › GİB', { sekme: 'gib', ...saved }),
    beneish_benford: to(AUDIT_RISK, 'Denetim riski › Benford', { sekme: 'benford', ...run }),
    veri_kalitesi: dataCheck,
    nakit_kontrol: dataCheck,
    kovenant: to('/banka/kovenantlar', 'Kovenantlar'),
    kpi: to('/analiz/trend-ve-kpi', 'Trend ve KPI Alarmları'),
    tasdik: to('/uyum/tasdik/merkez', "49 No'lu Tebliğ Kontrolü"),
    mevzuat_etkisi: to('/mevzuat/esleme-etki', 'Eşleme ve Etki'),
    parametre_izleme: to(
      '/uyum/yasal-parametreler',
      'Parametreler',
      sourceRef?.startsWith(PARAMETER_REF) ? { kod: sourceRef.slice(PARAMETER_REF.length) } : {},
    ),
    karsilastirma: sourceRef?.startsWith('kaynak_capraz:') ? to('/veri/kaynaklar', 'Kaynaklar') : comparisons,
    mizan_yevmiye: comparisons,
    hesap_risk: to('/analiz/hesap-risk-taramasi', 'Hesap Risk Taraması', run),
    kapanis: to('/analiz/kapanis-kontrol', 'Kapanış Kontrol Listesi', run),
    enflasyon: to('/analiz/enflasyon-etkisi', 'Enflasyon Muhasebesi Etkisi', run),
    risk_kurali: to('/analiz/risk-kurallari', 'Risk Kuralları', run),
    sgk: to('/uyum/bordro/sgk-uygunluk', 'SGK Teşvik Uygunluğu'),
    tesvik: to('/tesvik/uygunluk', 'Uygunluk Sihirbazı'),
  };
  // The whole table is built on each call, since its entries depend on the finding.
  return screens[sourceType];
}

/** The same with the finding's company and period: without them the screen would show the latest year. */
export function findingPlace(
  finding: Pick<Bulgu, 'sourceType' | 'sourceRef' | 'runId' | 'companyId' | 'periodId'>,
): Place {
  const { rota, params } = kaynagaGit(finding);
  return { rota, arama: params, sirket: finding.companyId, donem: finding.periodId };
}
