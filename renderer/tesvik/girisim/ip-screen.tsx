/*
 * Shows a company's patents and other intellectual property in three tabs: the rights, their
 * incomes with the calculated tax exemption, and their tasks. A single query feeds the whole page;
 * the tabs for incomes and tasks flatten the nested lists of each right into rows and add the
 * right's name to them. The chosen tab, the opened right and the archive switch come from the URL.
 * Forms and changes of status all go through one set of record actions, whose dialogs are drawn
 * once at the end of the page.
 */
import { Card } from '#kit/fields/card.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { girisDurumDegistir } from '#shared/contracts/tesvik/girisim/operations.ts';
import {
  GIRIS_IP_DECISION_LABELS,
  GIRIS_IP_INCOME_KIND_LABELS,
  GIRIS_IP_STAGE_LABELS,
  GIRIS_IP_TASK_KIND_LABELS,
  GIRIS_IP_TYPE_LABELS,
  type IpDecision,
  type IpStage,
} from '#shared/tesvik/girisim/ip-values.ts';
import type { GirisTarget } from '#shared/tesvik/girisim/targets.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useUrlTab } from '../../app/context/url-tab.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { GirisimHeader, IssueList, ParamTable, useChosen } from './girisim-ortak.tsx';
import {
  type AssetRow,
  assetForm,
  type IncomeRow,
  incomeForm,
  type TaskRecord,
  taskForm,
} from './ip-forms.ts';

/**
 * `as const` keeps the literal values, so a comparison such as `tab === 'haklar'` is checked by
 * the compiler, while `satisfies` still demands at least one well-formed tab.
 */
const TABS = [
  { value: 'haklar', label: 'Haklar' },
  { value: 'gelirler', label: 'Gelirler ve istisna' },
  { value: 'gorevler', label: 'Görevler' },
] as const satisfies readonly [Tab, ...Tab[]];

/**
 * Complete by type, so a new stage needs a tone before it compiles. Only a registered right is
 * shown as a success; an application that has been made is merely information.
 */
const STAGE_TONE: Readonly<Record<IpStage, Tone>> = {
  hazirlaniyor: 'neutral',
  basvuruldu: 'info',
  tescilli: 'success',
  reddedildi: 'danger',
  sona_erdi: 'neutral',
};
/**
 * Fixes the row type once, so the accessors below are checked against it. The columns stand
 * outside the component because they depend on nothing in it, and the table gets the same array on
 * each render.
 */
const ofAsset = columnsOf<AssetRow>();
const ASSET_COLUMNS = [
  ofAsset.text('Hak', ({ asset }) => asset.title),
  ofAsset.text('Tür', ({ asset }) => GIRIS_IP_TYPE_LABELS[asset.ipType]),
  ofAsset.status(GIRIS_IP_STAGE_LABELS, ({ asset }) => asset.stage, 'Aşama', STAGE_TONE),
  ofAsset.text('Numara', ({ asset }) => asset.officeRef, { givesWay: true }),
  ofAsset.date('Tescil', ({ asset }) => asset.registeredOn),
  ofAsset.date('Koruma sonu', ({ asset }) => asset.protectionEndsOn),
  ofAsset.count('Gelir kaydı', ({ incomes }) => incomes.length),
];

/**
 * 'kapsam_disi' is neutral and not danger: falling outside the exemption is an outcome, not an
 * error. The warning is kept for a decision that still has to be verified.
 */
const DECISION_TONE: Readonly<Record<IpDecision, Tone>> = {
  kapsam_icinde: 'success',
  kapsam_disi: 'neutral',
  dogrulanmali: 'warning',
};
/**
 * An income does not carry the name of its right, so the page adds it as `title` when it flattens
 * the lists.
 */
type IncomeItem = IncomeRow & { title: string };
const ofIncome = columnsOf<IncomeItem>();
/**
 * The exemption is a `figure` column and not a `money` one, because it holds a calculated figure,
 * unlike the two amounts that were entered. The reasons are joined into one wrapped text, so a
 * decision can be understood without opening the record.
 */
const INCOME_COLUMNS = [
  ofIncome.date('Tarih', ({ income }) => income.incomeOn),
  ofIncome.text('Hak', ({ title }) => title),
  ofIncome.text('Tür', ({ income }) => GIRIS_IP_INCOME_KIND_LABELS[income.kind], { givesWay: true }),
  ofIncome.money('Gelir', ({ income }) => income.amountMinor),
  ofIncome.money('Atfedilen kazanç', ({ income }) => income.attributedMinor),
  ofIncome.status(GIRIS_IP_DECISION_LABELS, ({ decision }) => decision, 'Karar', DECISION_TONE),
  ofIncome.figure('İstisna', ({ exemption }) => exemption),
  ofIncome.text('Neden', ({ reasons }) => reasons.join(' '), { wrap: true, maxWidth: '22rem' }),
];

/**
 * A task already has a `title` of its own, so the name of the right goes under `asset` here. The
 * row actions take that key off again, so that the form and the change of status receive a plain
 * task.
 */
type TaskItem = TaskRecord & { asset: string };
const ofTask = columnsOf<TaskItem>();
const TASK_COLUMNS = [
  ofTask.text('Görev', ({ title }) => title),
  ofTask.text('Hak', ({ asset }) => asset),
  ofTask.text('Tür', ({ kind }) => GIRIS_IP_TASK_KIND_LABELS[kind], { givesWay: true }),
  ofTask.date('Son tarih', ({ dueOn }) => dueOn),
  ofTask.date('Tamamlanma', ({ doneOn }) => doneOn),
  ofTask.money('Ücret', ({ feeMinor }) => feeMinor),
];

export function FikriHaklarPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters] = useUrlFilters();
  const [tab, setTab] = useUrlTab('sekme', TABS);
  const actions = useRecordActions<GirisTarget>('tesvik', girisDurumDegistir);
  // The strict comparison turns whatever the URL filter holds, undefined included, into a plain
  // boolean.
  const query = useApiQuery('giris.fikriHaklar', { companyId, includeArchived: filters.arsiv === true });
  const view = query.data;
  // The empty list serves the forms and the check below, which need an array. The tables get
  // `view?.assets` instead, which stays undefined until there is data, so that not loaded and
  // empty remain different things.
  const assets = view?.assets ?? [];
  // Falls back to the first right, so the card with its issues is filled even before a row has
  // been opened. It is missing only when there are no rights or no data.
  const { chosen, choose } = useChosen(view?.assets, ({ asset }) => asset.id);
  // The props that the three sections have in common; each spreads them in.
  const section = { module: 'tesvik', query } as const;
  // The reason why an income or a task cannot be added, where null means that it can. A problem
  // with the company comes first. Then at least one active right is needed, the same condition
  // assetField sets for new records: a company with two archived rights and no active one still
  // gets the sentence, and so does a page whose data has not arrived.
  const noAsset =
    companyReason ??
    (assets.some(({ asset }) => asset.status === 'aktif') ? null : 'Önce bir fikrî hak ekleyin.');
  // Only the section of the open tab is mounted. The header, the summary and the parameters stay
  // in place whichever tab is chosen.
  return (
    <div className="grid grid-cols-1 gap-4">
      <GirisimHeader
        title="Patent ve Fikrî Haklar"
        description="Patent, faydalı model, marka ve tasarımlar; gelirlerinin kurumlar vergisi istisnası ve yapılacak işler."
      />
      <OkunanOzet query={query} onek="giris" kimlik="fikri-haklar" />
      <TabBar tabs={TABS} value={tab} onChange={setTab} end={<ArchiveSwitch />}>
        {tab === 'haklar' && (
          <div className="grid grid-cols-1 gap-4">
            <RecordSection
              {...section}
              title="Fikrî haklar"
              storageKey="tesvik.fikri-haklar"
              data={view?.assets}
              columns={ASSET_COLUMNS}
              recordOf={({ asset }) => asset}
              onRowOpen={choose}
              add={{
                label: 'Fikrî hak ekle',
                disabledReason: companyReason,
                // Adding a right needs only a company, so this button uses companyReason and not
                // noAsset, which would make the first right impossible to add.
                run: () => actions.open(assetForm(companyId)),
              }}
              empty="İlk patent, faydalı model, marka ya da tasarımınızı ekleyin."
              rowActions={({ asset }) => [
                actions.formAction('Düzenle', asset, () => assetForm(companyId, asset)),
                actions.statusAction(asset, 'fikri-hak', asset.title),
              ]}
            />
            {chosen && (
              <Card title={chosen.asset.title} description={chosen.support.text}>
                <IssueList issues={chosen.issues} />
              </Card>
            )}
          </div>
        )}
        {tab === 'gelirler' && (
          <RecordSection
            {...section}
            title="Gelirler ve istisna ön hesabı"
            storageKey="tesvik.fikri-hak-gelirleri"
            data={view?.assets.flatMap(({ asset, incomes }) =>
              incomes.map((income) => ({ ...income, title: asset.title })),
            )}
            columns={INCOME_COLUMNS}
            recordOf={({ income }) => income}
            add={{
              label: 'Gelir ekle',
              disabledReason: noAsset,
              // The form is built on the click and not while drawing, so the list of rights it
              // offers is that of the latest render.
              run: () => actions.open(incomeForm(assets, companyId)),
            }}
            empty="Bir haktan elde edilen geliri ekleyin; istisnası koşullarıyla birlikte hesaplanır."
            rowActions={({ income, title }) => [
              actions.formAction('Düzenle', income, () => incomeForm(assets, companyId, income)),
              actions.statusAction(income, 'ip-gelir', `${title} geliri`),
            ]}
          />
        )}
        {tab === 'gorevler' && (
          <RecordSection
            {...section}
            title="Görevler"
            storageKey="tesvik.fikri-hak-gorevleri"
            data={view?.assets.flatMap(({ asset, tasks }) =>
              tasks.map((task) => ({ ...task, asset: asset.title })),
            )}
            columns={TASK_COLUMNS}
            recordOf={(task) => task}
            add={{
              label: 'Görev ekle',
              disabledReason: noAsset,
              // Passes every loaded right, archived ones included if the switch shows them;
              // assetField decides which of them a new task may choose.
              run: () => actions.open(taskForm(assets, companyId)),
            }}
            empty="Yıllık ücret, yenileme ve itiraz tarihlerini görev olarak ekleyin."
            rowActions={({ asset: _asset, ...task }) => [
              actions.formAction('Düzenle', task, () => taskForm(assets, companyId, task)),
              actions.statusAction(task, 'ip-gorev', task.title),
            ]}
          />
        )}
      </TabBar>
      <ParamTable params={view?.params} />
      {actions.dialogs}
    </div>
  );
}
