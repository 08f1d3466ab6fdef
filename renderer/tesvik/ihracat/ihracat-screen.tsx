/*
 * Draws the service-export incentive page: a header with a report button, a summary note, four
 * tabs and a closing notice. The page resolves the company scope, the archive filter and one set
 * of record actions, then passes them to the selected tab, which runs its own query. Dialogs that
 * a tab opens are rendered here, beneath the tabs, so tabs and page depend on the same actions
 * object.
 */
import { Notice } from '#kit/fields/notice.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { type RecordActions, useRecordActions } from '#kit/record/use-record-actions.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { ihracDurumDegistir } from '#shared/contracts/tesvik/ihracat/operations.ts';
import { IHRAC_REPORT_CODE, type IhracTarget } from '#shared/tesvik/ihracat/values.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { ProfilesTab } from './profiles-tab.tsx';
import { ServicesTab } from './services-tab.tsx';
import { IntlTab, TradeTab } from './supports-tabs.tsx';

const TABS = [
  { value: 'hizmet', label: 'Hizmet ihracatı' },
  { value: 'ticaret', label: 'Ticaret Bakanlığı destekleri' },
  { value: 'uluslararasi', label: 'Uluslararası Ar-Ge' },
  { value: 'profil', label: 'Özel profiller' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * Props of the three tabs other than 'hizmet'. companyId may be undefined, so these tabs still
 * query and list without a chosen company; companyReason then goes to their add button as the
 * reason it is disabled.
 */
export interface TabProps {
  companyId: string | undefined;
  companyReason: string | null;
  includeArchived: boolean;
  actions: RecordActions<IhracTarget>;
}

export function HizmetIhracatiPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters, _setFilters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const { reasonFor } = usePermission();
  // One instance serves the whole page. actions.dialogs must stay rendered below, or the forms
  // that tabs open would have nowhere to appear.
  const actions = useRecordActions<IhracTarget>('tesvik', ihracDurumDegistir);
  // An undefined company becomes null here. The report button and the summary note share this
  // object, so both cover the same scope.
  const params = { sirket: companyId ?? null };
  // Strict comparison: an absent filter counts as false and leaves archived records out.
  const includeArchived = filters.arsiv === true;
  const shared = { companyId, companyReason, includeArchived, actions };
  // The service tab needs a definite company, so ScopeNeeded replaces it when there is none. Its
  // key remounts it on a company change, dropping component state from the previous one. It gets
  // no archive switch because it lists archived rows in a section of its own.
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Hizmet İhracatı Desteği"
        description="Hizmet ihracatı kazanç indirimi (yıl bazlı sürümlü oran), Ticaret Bakanlığı destekleri, uluslararası Ar-Ge katılımları ve HIT-30, 6550 ve nitelikli hizmet merkezi profilleri. KDV hizmet ihracı istisnası ve iadesi ayrı koşullardır."
        actions={
          <RaporAlDugmesi
            code={IHRAC_REPORT_CODE}
            params={params}
            baslik="İhracat destekleri raporu"
            disabledReason={reasonFor('export', 'tesvik')}
          />
        }
      />
      <GenelDegerlendirmeNotu code={IHRAC_REPORT_CODE} params={params} />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={tab !== 'hizmet' && <ArchiveSwitch />}>
        {tab === 'hizmet' &&
          (companyId ? (
            <ServicesTab key={companyId} companyId={companyId} actions={actions} />
          ) : (
            <ScopeNeeded description={companyReason} />
          ))}
        {tab === 'ticaret' && <TradeTab {...shared} />}
        {tab === 'uluslararasi' && <IntlTab {...shared} />}
        {tab === 'profil' && <ProfilesTab {...shared} />}
      </TabBar>
      <Notice>
        Bu ekran ön değerlendirme ve izleme içindir; beyanname, muhasebe kaydı ya da kuruma bildirim üretmez
        ve hiçbir bilgi dışarı gönderilmez. Hizmet ihracatı indirim oranı Parametreler ekranında yıl bazlı
        sürümlü tutulur; kullanmadan önce oranı dayanağıyla doğrulayın.
      </Notice>
      {actions.dialogs}
    </div>
  );
}
