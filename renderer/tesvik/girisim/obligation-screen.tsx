/*
 * Shows the venture capital obligations of the company in scope and, below the table, the details
 * of the one the user opens. A single query supplies the whole page: its rows fill the table, and
 * the chosen row carries its own figures, issues, steps, investments and parameters. Forms and
 * status changes for obligations and investments go through one shared actions object, whose
 * dialogs are rendered once at the end of the page. No amounts are worked out here; the screen
 * only formats what the view delivers.
 */
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { girisDurumDegistir } from '#shared/contracts/tesvik/girisim/operations.ts';
import { GIRIS_VC_STATUS_LABELS, type VcStatus } from '#shared/tesvik/girisim/obligation-values.ts';
import type { GirisTarget } from '#shared/tesvik/girisim/targets.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { GirisimHeader, IssueList, ParamTable, Steps, useChosen } from './girisim-ortak.tsx';
import {
  type InvestmentRow,
  investmentForm,
  type ObligationRow,
  obligationForm,
} from './obligation-forms.ts';

/**
 * The type demands a tone for each status, so a status added to the shared type will not compile
 * until it gets one here. Having no obligation and having met it both count as success, while a
 * result that cannot be calculated is a warning and not a failure.
 */
const STATUS_TONE: Readonly<Record<VcStatus, Tone>> = {
  hesaplanamiyor: 'warning',
  yukumluluk_yok: 'success',
  tamamlandi: 'success',
  bekliyor: 'warning',
  eksik_yerine_getirildi: 'danger',
};

const ofRow = columnsOf<ObligationRow>();
/**
 * Status, deadline, required amount and shortfall are read from the row itself and not from the
 * stored obligation record, because they are results delivered alongside it.
 */
const COLUMNS = [
  ofRow.text('Kayıt', ({ obligation }) => obligation.label),
  ofRow.status(GIRIS_VC_STATUS_LABELS, ({ status }) => status, 'Durum', STATUS_TONE),
  ofRow.date('Son tarih', ({ deadline }) => deadline),
  ofRow.figure('Yükümlülük', ({ required }) => required),
  ofRow.figure('Eksik', ({ shortfall }) => shortfall),
];

const ofInvestment = columnsOf<InvestmentRow>();
/**
 * The status column looks up its label and tone by a string key, so the boolean is first turned
 * into "evet" or "hayir"; true, for example, shows "Sayıldı" in the success tone. An investment
 * that does not count is neutral, with the reason in the last column.
 */
const INVESTMENT_COLUMNS = [
  ofInvestment.text('Yatırım', ({ investment }) => investment.label),
  ofInvestment.date('Ödeme', ({ investment }) => investment.paidOn),
  ofInvestment.money('Ödenen', ({ investment }) => investment.paidMinor),
  ofInvestment.money('Taahhüt', ({ investment }) => investment.commitmentMinor, { givesWay: true }),
  ofInvestment.status(
    { evet: 'Sayıldı', hayir: 'Sayılmadı' },
    ({ counted }) => (counted ? 'evet' : 'hayir'),
    'Yükümlülük',
    { evet: 'success', hayir: 'neutral' },
  ),
  ofInvestment.text('Neden', ({ reason }) => reason, { wrap: true, maxWidth: '24rem' }),
];

export function YukumlulukPage() {
  const { companyId, companyReason } = useTesvikScope();
  const [filters] = useUrlFilters();
  // Both tables share this object, so its dialogs must stay rendered at the bottom of the page for
  // either table's forms to have a place to appear.
  const actions = useRecordActions<GirisTarget>('tesvik', girisDurumDegistir);
  // Archived records are asked for only when the filter is exactly true; an unset filter becomes
  // false.
  const query = useApiQuery('giris.yukumluluk', { companyId, includeArchived: filters.arsiv === true });
  const view = query.data;
  // The selection is keyed by the obligation's id, and the optional chaining covers the time
  // before data arrives.
  const { chosen, choose } = useChosen(view?.rows, ({ obligation }) => obligation.id);
  // Spread into both record sections so that the investments table follows the same query as the
  // obligations table that contains its data. The const assertion keeps the module name a literal
  // type.
  const section = { module: 'tesvik', query } as const;
  return (
    <div className="grid grid-cols-1 gap-4">
      <GirisimHeader
        title="Girişim Sermayesi Yükümlülüğü"
        description="Teknokent istisnası ya da Ar-Ge indirimi nedeniyle girişim sermayesine yatırılacak tutar ve yapılan yatırımlar."
      />
      <OkunanOzet query={query} onek="giris" kimlik="yukumluluk" />
      <RecordSection
        {...section}
        title="Yükümlülükler"
        storageKey="tesvik.girisim-yukumluluk"
        data={view?.rows}
        columns={COLUMNS}
        recordOf={({ obligation }) => obligation}
        onRowOpen={choose}
        toolbar={<ArchiveSwitch />}
        add={{
          label: 'Yükümlülük ekle',
          disabledReason: companyReason,
          // No row is passed, so this opens an empty form for the company in scope.
          run: () => actions.open(obligationForm(companyId)),
        }}
        empty="İstisna ya da indirimden yararlandığınız her yıl için bir kayıt açın."
        rowActions={(row) => [
          actions.formAction('Düzenle', row.obligation, () => obligationForm(companyId, row.obligation)),
          actions.formAction('Yatırım ekle', row.obligation, () => investmentForm(row)),
          actions.statusAction(row.obligation, 'yukumluluk', row.obligation.label),
        ]}
      />
      {chosen && (
        <Card title={chosen.obligation.label} description={chosen.headline}>
          <KpiGrid className="grid-cols-4 gap-3">
            <KpiCard title="Yükümlülük" value={chosen.required} subtitle={chosen.requiredOrigin} />
            <KpiCard title="Sayılan yatırım" value={chosen.counted} />
            <KpiCard title="Eksik" value={chosen.shortfall} />
            <KpiCard title="Ödenmemiş taahhüt" value={chosen.committedOnly} />
          </KpiGrid>
          <Facts {...chosen} />
          <IssueList issues={chosen.issues} />
          <Steps steps={chosen.steps} />
          <RecordSection
            {...section}
            title="Yatırımlar"
            storageKey="tesvik.girisim-yatirim"
            data={chosen.investments}
            columns={INVESTMENT_COLUMNS}
            recordOf={({ investment }) => investment}
            add={{
              label: 'Yatırım ekle',
              disabledReason:
                chosen.obligation.status === 'arsiv' && 'Arşivdeki kayıt önce yeniden etkinleştirilmelidir.',
              // The chosen row fixes which obligation the new investment is linked to. The button
              // above is disabled with an explanation while that obligation is archived; otherwise
              // the condition yields false, meaning there is no reason to disable it.
              run: () => actions.open(investmentForm(chosen)),
            }}
            empty="Fona ya da girişime yapılan ödemeyi belgesiyle ekleyin."
            rowActions={({ investment }) => [
              actions.formAction('Düzenle', investment, () => investmentForm(chosen, investment)),
              actions.statusAction(investment, 'yatirim', investment.label),
            ]}
          />
        </Card>
      )}
      <ParamTable params={chosen?.params} />
      {actions.dialogs}
    </div>
  );
}

/**
 * The second label is a computed key, since its wording comes with the row. The amount is compared
 * with null explicitly, so a recorded zero is still formatted while an unknown amount yields
 * false. The deadline carries its origin in brackets: a derived one ends in "(fon ayırma yılının
 * sonu)", one taken from a document in "(belgeden)".
 */
const Facts = ({
  regimeLabel,
  baseLabel,
  obligation,
  threshold,
  deadline,
  deadlineDerived,
  correctionNote,
}: ObligationRow) => (
  <FactList
    items={{
      Hüküm: regimeLabel,
      [baseLabel]: obligation.sourceAmountMinor !== null && formatMoneyMinor(obligation.sourceAmountMinor),
      'Yükümlülüğün başladığı tutar': threshold && formatTRY(threshold),
      'Son yatırım tarihi':
        deadline &&
        `${formatDate(deadline)}${deadlineDerived ? ' (fon ayırma yılının sonu)' : ' (belgeden)'}`,
      'Vergi düzeltmesi': correctionNote,
    }}
  />
);
