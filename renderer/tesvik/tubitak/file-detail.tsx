import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { Tab } from '#kit/page/tab-bar.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import type { TkdDetay } from '#shared/contracts/tesvik/tkd-gorunum.ts';
import { tkdDurumDegistir } from '#shared/contracts/tesvik/tkd-kayitlar.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import { isContracted, TKD_STAGE_LABELS, type TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { FileFrame } from '../dosya/file-frame.tsx';
import { ARCHIVED_FILE } from '../dosya/tab.ts';
import { AmountsTab } from './amounts-tab.tsx';
import { ClaimsTab } from './claims-tab.tsx';
import { STAGE_TONES, TITLE } from './file-list.tsx';
import { fileForm } from './forms.ts';
import { PaymentsTab } from './payments-tab.tsx';
import { BudgetTab, PeriodsTab } from './plan-tabs.tsx';
import { SummaryTab } from './summary-tab.tsx';
import type { TabProps } from './tab.ts';

const TABS = [
  { value: 'ozet', label: 'Özet ve oran' },
  { value: 'butce', label: 'Bütçe ve revizyonlar' },
  { value: 'donem', label: 'Rapor dönemleri' },
  { value: 'talep', label: 'Destek talepleri' },
  { value: 'odeme', label: 'Ödemeler ve nakit planı' },
  { value: 'tutar', label: 'Sekiz tutar' },
] as const satisfies readonly [Tab, ...Tab[]];

const CONTENT = {
  ozet: SummaryTab,
  butce: BudgetTab,
  donem: PeriodsTab,
  talep: ClaimsTab,
  odeme: PaymentsTab,
  tutar: AmountsTab,
};

interface Props {
  companyId: string;
  fileId: string;
}

export function FileDetail({ companyId, fileId }: Props) {
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const query = useApiQuery('tkd.dosyaDetay', { companyId, fileId });
  const actions = useRecordActions<TkdTarget>('tesvik', tkdDurumDegistir);
  const { data: view } = query;
  const Content = CONTENT[tab];
  return (
    <div className="grid grid-cols-1 gap-4">
      <FileFrame
        title={TITLE}
        prefix="tubitak"
        query={query}
        subject={view && subjectOf(view)}
        summary={view && { headline: headlineOf(view), attention: view.attention, next: view.next }}
        actions={view && <FileActions view={view} actions={actions} />}
        tabs={TABS}
        tab={tab}
        onTab={setTab}
      >
        {view && (
          <Content
            view={view}
            query={query}
            actions={actions}
            frozen={view.file.status === 'aktif' ? null : ARCHIVED_FILE}
            includeArchived={filters.arsiv === true}
          />
        )}
      </FileFrame>
      {actions.dialogs}
    </div>
  );
}

const subjectOf = ({ file: { projectCode, projectTitle, stage, status } }: TkdDetay) => ({
  name: `${projectCode} · ${projectTitle}`,
  stage: TKD_STAGE_LABELS[stage],
  tone: STAGE_TONES[stage],
  archived: status === 'arsiv',
});

const headlineOf = ({ file, rate, expectedSupport: { value } }: TkdDetay) =>
  [
    `${file.projectCode} · ${TKD_STAGE_LABELS[file.stage]}.`,
    rate.rateText ? `Destek oranı ${formatPercent(rate.rateText, 2)}.` : 'Destek oranı belli değil.',
    value && `Beklenen destek ${formatMoney(value)} (ön hesap).`,
  ]
    .filter(Boolean)
    .join(' ');

function FileActions({ view, actions }: Pick<TabProps, 'view' | 'actions'>) {
  const { file } = view;
  const { companyId, id, version } = file;
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'TUBITAK' });
  const freeze = useApiMutation('tkd.oranDondur');
  const sync = useApiMutation('tkd.destekKaydiEsitle');
  const freezing = useReasonAction<null>({
    title: () => 'Destek oranı dondurulsun mu?',
    description: () =>
      `Bugün geçerli oran dosyaya yazılır ve bir daha değiştirilemez. ${view.tier?.reason ?? ''}`.trim(),
    confirmLabel: 'Oranı dondur',
    success: 'Destek oranı donduruldu.',
    run: (_none, reason) => freeze.mutateAsync({ companyId, id, version, reason }),
  });
  const archived = file.status === 'aktif' ? null : ARCHIVED_FILE;
  const write = { variant: 'outline', size: 'sm', permission: 'edit', module: 'tesvik' } as const;
  return (
    <>
      {isContracted(file) && !file.frozenRateText && (
        <ActionButton {...write} disabledReason={archived} onClick={() => freezing.ask(null)}>
          Oranı dondur
        </ActionButton>
      )}
      <ActionButton
        {...write}
        disabledReason={archived}
        disabled={sync.isPending}
        onClick={() =>
          sync.mutate(
            { companyId, fileId: id },
            {
              onSuccess: ({ benefitKind }) =>
                notifySuccess(`Destek kaydı güncellendi (${BENEFIT_KIND_BY_CODE[benefitKind].label}).`),
              onError: notifyError,
            },
          )
        }
      >
        Destek kaydını güncelle
      </ActionButton>
      <ActionButton
        {...write}
        disabledReason={archived}
        onClick={() =>
          actions.open(fileForm({ availableProjects: [] }, cards.data?.cards ?? [], companyId, file))
        }
      >
        Düzenle
      </ActionButton>
      {freezing.dialog}
    </>
  );
}
