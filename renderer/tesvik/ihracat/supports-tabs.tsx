/*
 * Holds two tabs that read one supports query: trade support files with their usages, and
 * international R&D participations. Each tab lists its part of the answer, opens forms through the
 * shared record actions and shows a card for the chosen row. For a trade file that card has a
 * nested usage table; for a participation it shows issues. Limits, remainders and totals come
 * ready from the query, and the code here just formats them.
 */
import { Card } from '#kit/fields/card.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { IHRAC_SUPPORT_STATE_LABELS, type SupportState } from '#shared/tesvik/ihracat/supports.ts';
import {
  IHRAC_INTL_STATUS_LABELS,
  IHRAC_NATIONAL_STATUS_LABELS,
  IHRAC_SCHEME_LABELS,
  type IntlStatus,
  type NationalStatus,
} from '#shared/tesvik/ihracat/values.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { IssueList, useChosen } from '../girisim/girisim-ortak.tsx';
import { type IntlRow, intlForm, supportForm, type TradeRow, type UsageRecord, usageForm } from './forms.ts';
import type { TabProps } from './ihracat-screen.tsx';

/**
 * 'sinir_yok' shares the warning tone with 'doldu', while 'asildi' alone is shown as danger. The
 * Record type requires an entry for each state.
 */
const STATE_TONE: Readonly<Record<SupportState, Tone>> = {
  baslamadi: 'neutral',
  suruyor: 'success',
  bitti: 'neutral',
  doldu: 'warning',
  asildi: 'danger',
  sinir_yok: 'warning',
};

/**
 * The stored file sits under support, while state, usedTotal and remaining stand beside it as
 * derived values. The limit is therefore read as a money field of the record, and the used and
 * remaining amounts as ready figures.
 */
const ofSupport = columnsOf<TradeRow>();
const SUPPORT_COLUMNS = [
  ofSupport.text('Dosya', ({ support }) => support.label),
  ofSupport.text('Destek', ({ support }) => IHRAC_SCHEME_LABELS[support.scheme], { givesWay: true }),
  ofSupport.status(IHRAC_SUPPORT_STATE_LABELS, ({ state }) => state, 'Durum', STATE_TONE),
  ofSupport.date('Bitiş', ({ support }) => support.endOn),
  ofSupport.money('Üst sınır', ({ support }) => support.limitMinor),
  ofSupport.figure('Kullanılan', ({ usedTotal }) => usedTotal),
  ofSupport.figure('Kalan', ({ remaining }) => remaining),
];

const ofUsage = columnsOf<UsageRecord>();
const USAGE_COLUMNS = [
  ofUsage.date('Tarih', ({ usedOn }) => usedOn),
  ofUsage.money('Tutar', ({ amountMinor }) => amountMinor),
  ofUsage.text('Açıklama', ({ description }) => description),
  ofUsage.text('Belge', ({ documentRef }) => documentRef),
];

/**
 * Both tabs go through this hook, which keeps the operation and its arguments identical. TradeTab
 * reads trade from the answer; IntlTab reads intl, intlTotals and catalogNote.
 */
const useSupports = ({ companyId, includeArchived }: Pick<TabProps, 'companyId' | 'includeArchived'>) =>
  useApiQuery('ihrac.destekler', { companyId, includeArchived });

/**
 * Lists support files and, for the chosen one, its figures and usages. The card separates what
 * this file used from what earlier files used, and shows the remainder with and without the
 * earlier part. Active usages come first in the nested table, followed by archived ones. A file
 * with status 'arsiv' accepts no new usage until it is reactivated.
 */
export function TradeTab({ companyId, companyReason, includeArchived, actions }: TabProps) {
  const query = useSupports({ companyId, includeArchived });
  const view = query.data;
  // Only the id identifies the choice, so the card reads its figures from the row in the current
  // list.
  const { chosen, choose } = useChosen(view?.trade, ({ support }) => support.id);
  // The file table and the nested usage table share this, because usages arrive inside the same
  // answer and have no query of their own.
  const section = { module: 'tesvik', query } as const;
  return (
    <div className="grid grid-cols-1 gap-4">
      <OkunanOzet query={query} onek="giris" kimlik="ihracat-destekleri" />
      <RecordSection
        {...section}
        title="Destek dosyaları"
        storageKey="tesvik.ihracat-destekleri"
        data={view?.trade}
        columns={SUPPORT_COLUMNS}
        recordOf={({ support }) => support}
        onRowOpen={choose}
        add={{
          label: 'Destek dosyası ekle',
          disabledReason: companyReason,
          // supportForm needs the loaded view, so a click before the data arrives does nothing.
          run: () => view && actions.open(supportForm(view, companyId)),
        }}
        empty="Bakanlığın onayladığı destek dosyasını üst sınırı ve süresiyle ekleyin."
        rowActions={({ support }) =>
          view
            ? [
                actions.formAction('Düzenle', support, () => supportForm(view, companyId, support)),
                actions.statusAction(support, 'ticaret-destegi', support.label),
              ]
            : []
        }
      />
      {view && chosen && (
        <Card title={chosen.support.label} description={chosen.carryNote}>
          <KpiGrid className="grid-cols-4 gap-3">
            <KpiCard title="Bu dosyadan" value={chosen.ownUsed} />
            <KpiCard title="Önceki dosyalardan" value={chosen.carriedUsed} />
            <KpiCard title="Kalan" value={chosen.remaining} />
            <KpiCard title="Önceki sayılmazsa kalan" value={chosen.remainingUpper} />
          </KpiGrid>
          <IssueList issues={chosen.issues} />
          <RecordSection
            {...section}
            title="Kullanımlar"
            storageKey="tesvik.ihracat-kullanimlari"
            data={[...chosen.usages, ...chosen.archivedUsages]}
            columns={USAGE_COLUMNS}
            recordOf={(usage) => usage}
            add={{
              label: 'Kullanım ekle',
              disabledReason:
                chosen.support.status === 'arsiv' && 'Arşivdeki kayıt önce yeniden etkinleştirilmelidir.',
              // The company comes from the file, as the page may have none selected while files
              // are still listed. undefined stands in the place of an existing usage, which makes
              // this a new one, and the last argument ties it to the chosen file.
              run: () =>
                actions.open(usageForm(view, chosen.support.companyId, undefined, chosen.support.id)),
            }}
            empty="Bu dosyadan kullanılan tutarları ekleyin."
            rowActions={(usage) => [
              actions.formAction('Düzenle', usage, () => usageForm(view, companyId, usage)),
              actions.statusAction(usage, 'ticaret-kullanimi', 'Kullanım'),
            ]}
          />
        </Card>
      )}
    </div>
  );
}

/**
 * International and national outcomes are separate statuses with separate tones: a project can be
 * 'secildi' in one column and 'ret' in the other.
 */
const INTL_TONE: Readonly<Record<IntlStatus, Tone>> = {
  hazirlaniyor: 'neutral',
  basvuruldu: 'info',
  secildi: 'success',
  reddedildi: 'danger',
  tamamlandi: 'success',
};
const NATIONAL_TONE: Readonly<Record<NationalStatus, Tone>> = {
  basvuru_yok: 'neutral',
  basvuruldu: 'info',
  kabul: 'success',
  ret: 'danger',
};
/**
 * This builder is given each project's own currency, which the eligible cost and the currency
 * column need, since rows of one table may differ in currency.
 */
const ofIntl = columnsOf<IntlRow>(({ project }) => project.currency);
/**
 * The lira columns use a second builder without a currency getter, so a project's foreign currency
 * is not applied to them.
 */
const inLira = columnsOf<IntlRow>();
const INTL_COLUMNS = [
  ofIntl.text('Proje', ({ project }) => project.label),
  ofIntl.text('Program', ({ programLabel }) => programLabel, { givesWay: true }),
  ofIntl.status(
    IHRAC_INTL_STATUS_LABELS,
    ({ project }) => project.internationalStatus,
    'Uluslararası',
    INTL_TONE,
  ),
  ofIntl.status(
    IHRAC_NATIONAL_STATUS_LABELS,
    ({ project }) => project.nationalStatus,
    'Ulusal fon',
    NATIONAL_TONE,
  ),
  ofIntl.money('Uygun maliyet', ({ project }) => project.eligibleCostMinor),
  ofIntl.currency(),
  inLira.figure('TL karşılığı', ({ eligibleTl }) => eligibleTl),
  inLira.figure('Eş finansman payı', ({ coFinancingShare }) => coFinancingShare, { givesWay: true }),
];

/**
 * Lists participations, with cost totals and the catalog note beneath. The chosen project gets a
 * card just when it has issues, unlike a trade file, whose card also carries figures and usages.
 */
export function IntlTab({ companyId, companyReason, includeArchived, actions }: TabProps) {
  const query = useSupports({ companyId, includeArchived });
  const view = query.data;
  const { chosen, choose } = useChosen(view?.intl, ({ project }) => project.id);
  // Makes one text per currency entry, so amounts in different currencies are not added together.
  // An unknown count of 0 is falsy and adds nothing; a count of 2 appends that two projects have
  // no cost written. Before data arrives the list is empty and the paragraph is left out.
  const totals = (view?.intlTotals ?? []).map(
    ({ currency, totalMinor, unknown }) =>
      `${formatMoneyMinor(totalMinor, currency)}${unknown ? ` (${unknown} projenin maliyeti yazılmamış)` : ''}`,
  );
  return (
    <div className="grid grid-cols-1 gap-4">
      <OkunanOzet query={query} onek="giris" kimlik="uluslararasi-arge" />
      <RecordSection
        module="tesvik"
        query={query}
        title="Uluslararası Ar-Ge katılımları"
        storageKey="tesvik.uluslararasi-arge"
        data={view?.intl}
        columns={INTL_COLUMNS}
        recordOf={({ project }) => project}
        onRowOpen={choose}
        add={{
          label: 'Katılım ekle',
          disabledReason: companyReason,
          // intlForm needs the loaded view too, so nothing opens before it is there.
          run: () => view && actions.open(intlForm(view, companyId)),
        }}
        empty="Uluslararası bir çağrıya katılımınızı son tarihleriyle ekleyin."
        rowActions={({ project }) =>
          view
            ? [
                actions.formAction('Düzenle', project, () => intlForm(view, companyId, project)),
                actions.statusAction(project, 'uluslararasi-katilim', project.label),
              ]
            : []
        }
      />
      {totals.length > 0 && <p className="text-sm">Uygun maliyet toplamı: {totals.join(' · ')}</p>}
      {chosen && chosen.issues.length > 0 && (
        <Card title={chosen.project.label}>
          <IssueList issues={chosen.issues} />
        </Card>
      )}
      {view && <p className="text-muted text-sm">{view.catalogNote}</p>}
    </div>
  );
}
