/*
 * Shows the programme cards of the catalogue as a tab, with filters kept in the address, and lets
 * records be added to them or edited. KartlarTab runs the query and owns the record actions; it
 * passes these through Kart to VersionPart, so the menu and the rows of every table open the same
 * set of dialogs. A card lists its versions, and a version turns its records into table rows by
 * entriesOf. Editing goes from such a row through entryForm, adding from the menu through
 * newEntryForm.
 */
import { ChevronRightIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#kit/primitives/dropdown-menu.tsx';
import { type RecordActions, useRecordActions } from '#kit/record/use-record-actions.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import {
  DESTEK_CATALOG_DETAILS,
  type DestekCatalogDetail,
  destekKatalogEkDurum,
  type ProgramKarti,
  type SurumKarti,
} from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import { CALL_STATUS_LABELS, PROGRAM_STATUS_LABELS } from '#shared/tesvik/destek/catalogue.ts';
import {
  INSTITUTION_GROUP_LABELS,
  INSTITUTION_GROUPS,
  SOURCE_STATE_LABELS,
} from '#shared/tesvik/destek/program/cards.ts';
import { VERIFICATION_STATE_LABELS } from '#shared/tesvik/destek/support-records.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatPercent } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { type CardEntry, entriesOf, withReadableDates } from './card-entries.ts';
import { EK_TARGETS, entryForm, newEntryForm } from './card-forms.ts';

export function KartlarTab() {
  // The filter bar writes to the address and the query below reads from it, so a changed filter
  // leads to a new request without any state in between.
  const [filters, setFilters] = useUrlFilters();
  // Called once for the whole tab; its dialogs are placed at the end of the card, outside the
  // branch for a failed query, so they stay mounted when the list gives way to an error.
  const actions = useRecordActions<DestekCatalogDetail>('tesvik', destekKatalogEkDurum, 'approveParameter');
  // The address can hold anything, so kurum is matched against the known groups: an unknown value
  // finds nothing and the request goes out without a group. The applicant types come from the
  // answer itself, which is why sahip is only checked for being a string.
  const query = useApiQuery('destekKatalog.kartlar', {
    includeArchived: false,
    institutionGroup: INSTITUTION_GROUPS.find((group) => group === filters.kurum),
    applicantType: typeof filters.sahip === 'string' ? filters.sahip : undefined,
  });
  // Undefined until the first answer arrives. Until then the menu items do nothing, since a new
  // entry needs the cards to choose from, and the notice says that the cards are being prepared.
  // The empty state waits for a real list of length 0, so it doesn't flash up during loading.
  const view = query.data;
  return (
    <Card
      title="TÜBİTAK / TEYDEB ve KOSGEB program kartları"
      description="Resmî sayfa ve yönergelerden; dayanak, belge sürümü, SHA-256 ve erişim tarihiyle girilir. Katalogda olmak açık çağrı demek değildir."
      actions={
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <ActionButton variant="outline" permission="approveParameter" module="tesvik">
              <PlusIcon />
              Karta kayıt ekle
            </ActionButton>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            {DESTEK_CATALOG_DETAILS.map((target) => (
              <DropdownMenuItem
                key={target}
                onSelect={() => view && actions.open(newEntryForm(target, view.cards))}
              >
                {EK_TARGETS[target]}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      }
    >
      {query.isError ? (
        <QueryErrorNotice what="Program kartları" error={query.error} />
      ) : (
        <>
          <Notice tone={view?.attention.length ? 'warning' : 'info'}>
            {view?.headline ?? 'Kartlar hazırlanıyor.'}
          </Notice>
          <NoteList notes={view?.attention ?? []} tone="warning" />
          <FilterBar
            filters={[
              {
                kind: 'select',
                key: 'kurum',
                label: 'Kurum',
                emptyLabel: 'Tüm kurumlar',
                options: labelOptions(INSTITUTION_GROUP_LABELS),
              },
              {
                kind: 'select',
                key: 'sahip',
                label: 'Başvuru sahibi türü',
                emptyLabel: 'Tüm başvuru sahipleri',
                options: (view?.applicantTypes ?? []).map((type) => ({ value: type, label: type })),
              },
            ]}
            values={filters}
            onChange={setFilters}
          />
          {view?.cards.length === 0 && (
            <EmptyState
              title="Bu süzgece uyan kart yok"
              description="Süzgeci değiştirin ya da Destek Kataloğu'ndan program ekleyin."
            />
          )}
          {view?.cards.map((card) => (
            <Kart key={card.program.id} card={card} actions={actions} />
          ))}
        </>
      )}
      {actions.dialogs}
    </Card>
  );
}

interface KartProps {
  card: ProgramKarti;
  /**
   * These are the tab's own actions, handed down so that no card creates dialogs of its own.
   */
  actions: RecordActions<DestekCatalogDetail>;
}

function Kart({ card, actions }: KartProps) {
  // The badge and the sentence below it both come from state, so the label and its reason can't
  // drift apart. The reason passes through withReadableDates before it is shown.
  const { program, state, warnings, benefitNature, applicantTypes, versions } = card;
  return (
    <Card
      title={`${program.code} · ${program.name}`}
      description={`${program.institution} · ${PROGRAM_STATUS_LABELS[program.programStatus]}`}
      actions={<StatusBadge label={state.label} tone={state.tone} />}
    >
      <p className="text-sm">{withReadableDates(state.reason)}</p>
      <NoteList notes={warnings} tone="warning" />
      <FactList items={{ 'Destek türü': benefitNature, 'Başvuru sahipleri': applicantTypes.join(', ') }} />
      {versions.map((version) => (
        <VersionPart key={version.version.id} card={version} actions={actions} />
      ))}
    </Card>
  );
}

/**
 * The row type is fixed here once, so each accessor below is checked against CardEntry.
 */
const ofEntry = columnsOf<CardEntry>();
/**
 * An entry without a verification state gets the key yok, which is added to the labels as
 * "Gerekmez". It has no tone of its own in the tone map, so it stands apart from both the verified
 * and the unverified entries.
 */
const ENTRY_COLUMNS = [
  ofEntry.text('Tür', ({ kind }) => kind),
  ofEntry.text('Kayıt', ({ title }) => title),
  ofEntry.text('İçerik', ({ detail }) => detail, { wrap: true, maxWidth: '28rem' }),
  ofEntry.text('Dayanak', ({ sourceRef }) => sourceRef, { givesWay: true }),
  ofEntry.status(
    { ...VERIFICATION_STATE_LABELS, yok: 'Gerekmez' },
    ({ verification }) => verification ?? 'yok',
    'Doğrulama',
    { dogrulandi: 'success', dogrulanmali: 'warning' },
  ),
];

/** A version's own records are drawn only once somebody opens them: a catalogue holds dozens of versions. */
function VersionPart({ card, actions }: { card: SurumKarti; actions: KartProps['actions'] }) {
  // Each version keeps its own switch and starts closed, so several can be open at once. The state
  // isn't in the address and is lost when the card leaves the list, for instance through a filter.
  const [open, setOpen] = useState(false);
  // In the facts below, the cap is compared with null and not merely tested for truth: a cap of 0
  // is a real limit and is still formatted. Dates and rates are texts, so for them a plain test is
  // enough.
  const { version, sourceState, calls } = card;
  // Built even while the version is closed, because the header shows the number of records. Only
  // the facts and the table wait for the opening. The tables of all versions pass the same
  // storageKey, so whatever is kept under it is shared among them.
  const entries = entriesOf(card);
  return (
    <section className="grid grid-cols-1 gap-2 border-t pt-3">
      <header className="flex flex-wrap items-center gap-2">
        <Button variant="ghost" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
          <ChevronRightIcon className={open ? 'rotate-90' : undefined} />
          {version.versionLabel}
        </Button>
        <StatusBadge
          label={SOURCE_STATE_LABELS[sourceState]}
          tone={sourceState === 'kaynak_dogrulandi' ? 'success' : 'warning'}
        />
        <span className="text-muted text-sm">{entries.length} kayıt</span>
      </header>
      {open && (
        <>
          <FactList
            items={{
              'Eksik kaynak bilgisi': version.missingSources.join(', '),
              Yürürlük: version.effectiveFrom && formatDate(version.effectiveFrom),
              'Destek oranı': version.rateText && formatPercent(version.rateText, 2),
              'Üst sınır': version.capMinor !== null && formatMoneyMinor(version.capMinor),
              Çağrılar: calls
                .map(({ call }) => `${call.title} (${CALL_STATUS_LABELS[call.statusToday]})`)
                .join(', '),
            }}
          />
          <DataTable
            caption={`${version.versionLabel} kayıtları`}
            data={entries}
            columns={ENTRY_COLUMNS}
            getRowId={({ record }) => record.id}
            storageKey="tesvik.program-karti"
            emptyState={
              <EmptyState
                compact
                title="Henüz kayıt yok"
                description='Kademe, ölçüt, koşul ve belgeleri "Karta kayıt ekle" ile ekleyin.'
              />
            }
            rowActions={(entry) => [
              actions.formAction<CardEntry>('Düzenle', entry.record, () => entryForm(entry)),
              actions.statusAction<CardEntry>(entry.record, entry.target, entry.title),
            ]}
          />
        </>
      )}
    </section>
  );
}
