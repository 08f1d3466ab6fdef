/*
 * Shows a company's financing deals, startup badges and employee shares on three tabs, with the
 * open tab kept in the URL. One query delivers the rows of all three, so changing tabs swaps the
 * table without needing a different query. Each tab has its own selection, and the chosen row
 * opens a card with its issues, steps or figures. Adding, editing and changing status run through
 * one actions object whose dialogs sit outside the tabs, as does the parameter table.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { girisDurumDegistir } from '#shared/contracts/tesvik/girisim/operations.ts';
import { type BadgeState, GIRIS_BADGE_STATE_LABELS } from '#shared/tesvik/girisim/badge.ts';
import {
  GIRIS_DEAL_KIND_LABELS,
  GIRIS_DEAL_PHASE_LABELS,
  GIRIS_SHARE_PHASE_LABELS,
} from '#shared/tesvik/girisim/deal-values.ts';
import type { GirisTarget } from '#shared/tesvik/girisim/targets.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { GirisimHeader, IssueList, ParamTable, Steps, useChosen } from './girisim-ortak.tsx';
import {
  type BadgeRow,
  badgeForm,
  type DealRow,
  dealForm,
  type ShareRow,
  shareForm,
} from './startup-forms.ts';

/**
 * These values are compared literally in the page below and are handed to the URL hook, so
 * changing one means changing its branch as well. The satisfies clause checks that there is at
 * least one tab while keeping the values as literal types.
 */
const TABS = [
  { value: 'finansman', label: 'Finansman ve yatırımcı' },
  { value: 'rozet', label: 'Teknogirişim rozeti' },
  { value: 'pay', label: 'Çalışana pay senedi' },
] as const satisfies readonly [Tab, ...Tab[]];

const ofDeal = columnsOf<DealRow>();
/**
 * The paid column shows the investor's capital when it is recorded and falls back to the deal's
 * paid amount only on null or undefined. A recorded capital of 0 with 500 paid therefore shows 0.
 * The two tax columns stay without a value for a deal that has no deduction result.
 */
const DEAL_COLUMNS = [
  ofDeal.text('Kayıt', ({ deal }) => deal.label),
  ofDeal.text('Tür', ({ deal }) => GIRIS_DEAL_KIND_LABELS[deal.dealKind], { givesWay: true }),
  ofDeal.text('Aşama', ({ deal }) => GIRIS_DEAL_PHASE_LABELS[deal.phase]),
  ofDeal.money('Ödenen', ({ deal }) => deal.capitalPaidMinor ?? deal.paidMinor),
  ofDeal.figure('Yatırımcı indirimi', ({ deduction }) => deduction?.deduction),
  ofDeal.figure('Vergi etkisi', ({ deduction }) => deduction?.taxEffect),
];

/**
 * Each badge state needs a tone or this does not compile. Not yet granted is neutral, an unclear
 * state is a warning, and expired, refused and cancelled share the danger tone.
 */
const BADGE_TONE: Readonly<Record<BadgeState, Tone>> = {
  verilmedi: 'neutral',
  gecerli: 'success',
  suresi_doldu: 'danger',
  belirsiz: 'warning',
  olumsuz: 'danger',
  iptal: 'danger',
};
const ofBadge = columnsOf<BadgeRow>();
/**
 * State, end of validity and the last day for notification are taken from the row and not from the
 * badge record: they are results, whereas the issue and renewal dates are what the user entered.
 */
const BADGE_COLUMNS = [
  ofBadge.text('Girişim', ({ badge }) => badge.name),
  ofBadge.text('Belge no', ({ badge }) => badge.badgeRef),
  ofBadge.status(GIRIS_BADGE_STATE_LABELS, ({ state }) => state, 'Durum', BADGE_TONE),
  ofBadge.date('Veriliş', ({ badge }) => badge.issuedOn),
  ofBadge.date('Geçerlilik sonu', ({ validityEnd }) => validityEnd),
  ofBadge.date('Yenileme', ({ badge }) => badge.renewalDueOn),
  ofBadge.date('Bildirim son günü', ({ changeDueOn }) => changeDueOn),
];

const ofShare = columnsOf<ShareRow>();
/**
 * The first four columns show the stored share record; the last three show calculated figures that
 * come beside it in the row.
 */
const SHARE_COLUMNS = [
  ofShare.text('Personel kodu', ({ share }) => share.personRef),
  ofShare.text('Aşama', ({ share }) => GIRIS_SHARE_PHASE_LABELS[share.phase]),
  ofShare.date('İktisap', ({ share }) => share.acquiredOn),
  ofShare.money('Değer', ({ share }) => share.acquisitionValueMinor),
  ofShare.figure('İstisna', ({ exempt }) => exempt),
  ofShare.figure('Vergilenecek', ({ taxable }) => taxable),
  ofShare.figure('Geri alınacak vergi', ({ repaidTax }) => repaidTax),
];

/**
 * The hooks for all three tabs run on each render, whichever tab is open, because React requires
 * hooks to be called in the same order each time. They must not be moved into the tab branches.
 */
export function GirisimlerPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const actions = useRecordActions<GirisTarget>('tesvik', girisDurumDegistir);
  // The archive switch in the tab bar affects all three lists at once, since they come from this
  // one query. Anything but an exact true leaves archived records out.
  const query = useApiQuery('giris.girisimler', { companyId, includeArchived: filters.arsiv === true });
  const view = query.data;
  // The deal, badge and share selections are held separately, each keyed by the id of the record
  // inside its row, so choosing a row in one table does not replace the choice in another.
  const deal = useChosen(view?.deals, (row) => row.deal.id);
  const badge = useChosen(view?.badges, (row) => row.badge.id);
  const share = useChosen(view?.shares, (row) => row.share.id);
  // Spread into the three record sections so that they share one query and one module name; the
  // const assertion keeps that name literal.
  const section = { module: 'tesvik', query } as const;
  // Renamed so that the three add buttons can take it as a shorthand property.
  const disabledReason = companyReason;
  return (
    <div className="grid grid-cols-1 gap-4">
      <GirisimHeader
        title="Teknogirişim ve Yatırımcı"
        description="Girişimin finansmanı, yatırımcının sermaye desteği indirimi, teknogirişim rozeti ve çalışanlara verilen paylar."
      />
      <OkunanOzet query={query} onek="giris" kimlik="girisimler" />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'finansman' && (
          <div className="grid grid-cols-1 gap-4">
            <RecordSection
              {...section}
              title="Finansman ve yatırımcı kayıtları"
              storageKey="tesvik.girisim-finansman"
              data={view?.deals}
              columns={DEAL_COLUMNS}
              recordOf={(row) => row.deal}
              onRowOpen={deal.choose}
              add={{
                label: 'Finansman kaydı ekle',
                disabledReason,
                // The deal form draws its project options from the view, so nothing opens until
                // the data has arrived. The row actions below have the same guard. The badge and
                // share forms need no view and are opened directly.
                run: () => view && actions.open(dealForm(view, companyId)),
              }}
              empty="Alınan bir yatırımı, desteği ya da şirketin bir girişime koyduğu sermayeyi ekleyin."
              rowActions={(row) =>
                view
                  ? [
                      actions.formAction('Düzenle', row.deal, () => dealForm(view, companyId, row.deal)),
                      actions.statusAction(row.deal, 'finansman', row.deal.label),
                    ]
                  : []
              }
            />
            {deal.chosen && (
              <Card title={deal.chosen.deal.label}>
                <IssueList issues={deal.chosen.issues} />
                <Steps steps={deal.chosen.deduction?.steps ?? []} />
                {!deal.chosen.issues.length && !deal.chosen.deduction && (
                  <p className="text-muted text-sm">Bu kayıtta eksik görünmüyor.</p>
                )}
              </Card>
            )}
          </div>
        )}
        {tab === 'rozet' && (
          <div className="grid grid-cols-1 gap-4">
            <RecordSection
              {...section}
              title="Rozetler"
              storageKey="tesvik.girisim-rozet"
              data={view?.badges}
              columns={BADGE_COLUMNS}
              recordOf={(row) => row.badge}
              onRowOpen={badge.choose}
              add={{ label: 'Rozet ekle', disabledReason, run: () => actions.open(badgeForm(companyId)) }}
              empty="Teknogirişim rozetinin başvurusunu ya da belgesini ekleyin."
              rowActions={(row) => [
                actions.formAction('Düzenle', row.badge, () => badgeForm(companyId, row.badge)),
                actions.statusAction(row.badge, 'rozet', row.badge.name),
              ]}
            />
            {badge.chosen && badge.chosen.issues.length > 0 && (
              <Card title={badge.chosen.badge.name}>
                <IssueList issues={badge.chosen.issues} />
              </Card>
            )}
          </div>
        )}
        {tab === 'pay' && (
          <div className="grid grid-cols-1 gap-4">
            <RecordSection
              {...section}
              title="Çalışanlara verilen paylar"
              storageKey="tesvik.girisim-pay"
              data={view?.shares}
              columns={SHARE_COLUMNS}
              recordOf={(row) => row.share}
              onRowOpen={share.choose}
              add={{ label: 'Pay kaydı ekle', disabledReason, run: () => actions.open(shareForm(companyId)) }}
              empty="Çalışana verilen payı personel koduyla ekleyin."
              rowActions={(row) => [
                actions.formAction('Düzenle', row.share, () => shareForm(companyId, row.share)),
                actions.statusAction(row.share, 'pay', row.share.personRef),
              ]}
            />
            {share.chosen && (
              <Card title={share.chosen.share.personRef}>
                <ShareFigures {...share.chosen} />
                <IssueList issues={share.chosen.issues} />
                <Steps steps={share.chosen.steps} />
              </Card>
            )}
          </div>
        )}
      </TabBar>
      <ParamTable params={view?.params} />
      {actions.dialogs}
    </div>
  );
}

/**
 * The value per share is a figure object that is present even when it holds no value, so its inner
 * value is tested; the other two figures may be missing altogether and are tested as a whole. The
 * repaid share is a proportion and is the only one shown as a percentage.
 */
const ShareFigures = ({ valuePerShare, repaidShare, saleGain }: ShareRow) => (
  <FactList
    items={{
      'Pay başına değer': valuePerShare.value && <Figure value={valuePerShare} align="left" />,
      'Geri alınan vergi payı': repaidShare && <Figure value={repaidShare} format="percent" align="left" />,
      'Satış kazancı': saleGain && <Figure value={saleGain} align="left" />,
    }}
  />
);
