/*
 * Assembles the detail page of one TÜBİTAK file: a single query supplies the header, the action
 * buttons and the content of six tabs. The shared FilePage does the layout and is given the
 * describing function, the buttons and the tab components. The buttons can freeze the support
 * rate, synchronise the support record or open the edit form, and they all take the same frozen
 * reason from the page.
 */
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { Tab } from '#kit/page/tab-bar.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { tkdDurumDegistir } from '#shared/contracts/tesvik/tubitak/records.ts';
import type { TkdDetay } from '#shared/contracts/tesvik/tubitak/views.ts';
import { BENEFIT_KIND_BY_CODE } from '#shared/tesvik/destek/benefit-kinds.ts';
import { isContracted, TKD_STAGE_LABELS, type TkdTarget } from '#shared/tesvik/tubitak/codes.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { FilePage } from '../dosya/file-page.tsx';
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

/**
 * The keys repeat the values of TABS, which is how a tab finds its component. A new tab needs an
 * entry in both.
 */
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

/**
 * The actions object is made here and handed both to the page and to the buttons, so a form opened
 * from a button uses the same dialogs as the tabs.
 */
export function FileDetail({ companyId, fileId }: Props) {
  const query = useApiQuery('tkd.dosyaDetay', { companyId, fileId });
  const actions = useRecordActions<TkdTarget>('tesvik', tkdDurumDegistir);
  return (
    <FilePage
      title={TITLE}
      prefix="tubitak"
      query={query}
      actions={actions}
      describe={describe}
      buttons={(view, frozen) => <FileActions view={view} actions={actions} frozen={frozen} />}
      tabs={TABS}
      content={CONTENT}
    />
  );
}

/**
 * A constant declared after its use in FileDetail. This works because FileDetail reads it when it
 * renders, by which time the module has been fully evaluated.
 */
const describe = ({ file, rate, expectedSupport: { value } }: TkdDetay) => {
  const stage = TKD_STAGE_LABELS[file.stage];
  // A missing rate is stated in words, but a missing expected support is simply dropped: its falsy
  // entry is filtered out before joining. The headline thus has two sentences without that value
  // and three with it.
  const headline = [
    `${file.projectCode} · ${stage}.`,
    rate.rateText ? `Destek oranı ${formatPercent(rate.rateText, 2)}.` : 'Destek oranı belli değil.',
    value && `Beklenen destek ${formatMoney(value)} (ön hesap).`,
  ];
  return {
    name: `${file.projectCode} · ${file.projectTitle}`,
    stage,
    tone: STAGE_TONES[file.stage],
    headline: headline.filter(Boolean).join(' '),
  };
};

/**
 * The freeze button appears for a contracted file that has no frozen rate yet, and disappears once
 * one is stored. The other two buttons stay in place and are disabled by the frozen reason.
 */
function FileActions({ view, actions, frozen }: Pick<TabProps, 'view' | 'actions' | 'frozen'>) {
  const { file } = view;
  const { companyId, id, version } = file;
  const cards = useApiQuery('destekKatalog.kartlar', { includeArchived: false, institutionGroup: 'TUBITAK' });
  const freeze = useApiMutation('tkd.oranDondur');
  const sync = useApiMutation('tkd.destekKaydiEsitle');
  // The dialog concerns the one file on the page, so it has no subject and is opened with null.
  // When the tier gives no reason, the description would end in a space, which trim removes.
  const freezing = useReasonAction<null>({
    title: () => 'Destek oranı dondurulsun mu?',
    description: () =>
      `Bugün geçerli oran dosyaya yazılır ve bir daha değiştirilemez. ${view.tier?.reason ?? ''}`.trim(),
    confirmLabel: 'Oranı dondur',
    success: 'Destek oranı donduruldu.',
    // Returns the promise of the mutation, so the dialog's hook can follow the outcome. The
    // version loaded with the file goes with the user's reason.
    run: (_none, reason) => freeze.mutateAsync({ companyId, id, version, reason }),
  });
  // Common to the three buttons. "as const" keeps the values literal, so they fit the button's
  // narrower property types when spread.
  const write = { variant: 'outline', size: 'sm', permission: 'edit', module: 'tesvik' } as const;
  return (
    <>
      {isContracted(file) && !file.frozenRateText && (
        <ActionButton {...write} disabledReason={frozen} onClick={() => freezing.ask(null)}>
          Oranı dondur
        </ActionButton>
      )}
      <ActionButton
        {...write}
        disabledReason={frozen}
        disabled={sync.isPending}
        onClick={() =>
          sync.mutate(
            { companyId, fileId: id },
            {
              // The answer names the kind of benefit by code, and the message shows its label.
              // Passing the handlers with the call ties them to this click.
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
        disabledReason={frozen}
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
