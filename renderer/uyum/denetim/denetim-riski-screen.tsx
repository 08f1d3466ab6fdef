/*
 * Puts the audit risk screens behind one tab bar, with the open tab kept in the URL. The sekme
 * filter picks the entry to show, and a tab click goes through openTab, so the choice comes back
 * as a new filter value.
 */
import { GomuluEkran } from '#kit/page/embedded-screen.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { AksiyonlarPage } from './aksiyon/aksiyonlar.tsx';
import { useOpenTab } from './frame/scope.ts';
import { VergiRiskiPage } from './gostergeler/vergi-riski.tsx';
import { MerkezPage } from './sonuc/merkez.tsx';
import { RiskViewPage } from './sonuc/risk-view.tsx';

/**
 * The values are what the URL carries, and InputLink also opens vdk, gib and yazi by name, so
 * renaming one breaks those links. The elements are created once, but a page mounts only when its
 * tab is shown.
 */
const DENETIM_SEKMELERI = [
  { value: 'ozet', label: 'Özet', page: <MerkezPage /> },
  { value: 'vdk', label: 'VDK', page: <RiskViewPage view="VDK" /> },
  { value: 'gib', label: 'GİB', page: <RiskViewPage view="GIB" /> },
  { value: 'gostergeler', label: 'İnceleme göstergeleri', page: <VergiRiskiPage bolum="gostergeler" /> },
  { value: 'benford', label: 'Benford', page: <VergiRiskiPage bolum="benford" /> },
  { value: 'savunma', label: 'Savunma dosyası', page: <VergiRiskiPage bolum="savunma" /> },
  { value: 'aksiyon', label: 'Aksiyon planı', page: <AksiyonlarPage sabitSekme="aksiyonlar" /> },
  { value: 'yazi', label: 'Yazı geldi', page: <AksiyonlarPage sabitSekme="yazilar" /> },
] as const;

export function DenetimRiskiPage() {
  const [{ sekme }] = useUrlFilters();
  const openTab = useOpenTab();
  // A missing or unknown sekme falls back to the first entry, so ozet must stay first.
  const { value, page } = DENETIM_SEKMELERI.find((tab) => tab.value === sekme) ?? DENETIM_SEKMELERI[0];
  // The key remounts the content on each switch. Several tabs use the same component with another
  // prop, and without the key React could carry state from one to the next.
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        eyebrow="Risk ve Uyum"
        title="Denetim riski"
        description="VDK ve GİB bakışıyla şirketinizde nelere dikkat edilmesi gerektiğini, risk oranını, nedenini ve çözüm önerisini gösterir; inceleme göstergeleri, Benford, savunma dosyası ve yazı geldiğinde yapılacaklar aynı sayfada. Eski adları: Denetim Riski Merkezi, VDK Risk Analizi, GİB Risk Analizi, Vergi İnceleme Riski, Aksiyon Planı ve Savunma."
      />
      <TabBar tabs={DENETIM_SEKMELERI} value={value} onChange={(tab) => openTab(tab)}>
        <GomuluEkran key={value}>{page}</GomuluEkran>
      </TabBar>
    </div>
  );
}
