/*
 * Lists the credits of a KOSGEB file with the amounts requested, accepted by KOSGEB and allocated
 * by the bank, and puts the remarks on them underneath. Adding and editing open the same form, and
 * status changes go through the shared record actions. The usable credit, the summaries and the
 * issues come with the view and are not worked out here.
 */
import { NoteList } from '#kit/form/note-list.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { KosDetay } from '#shared/contracts/tesvik/kosgeb/views.ts';
import { KOS_BANK_LABELS } from '#shared/tesvik/kosgeb/codes.ts';
import { formAction } from '../dosya/tab.ts';
import { creditForm } from './forms.ts';
import type { TabProps } from './tab.ts';

type Credit = KosDetay['credits'][number];

/**
 * Allocated and paid out share the success tone; the label in the column tells them apart.
 */
const BANK_TONES: Readonly<Record<Credit['credit']['bankStatus'], Tone>> = {
  bekliyor: 'info',
  tahsis_edildi: 'success',
  kullandirildi: 'success',
  reddedildi: 'danger',
};

const ofCredit = columnsOf<Credit>();
const COLUMNS = [
  ofCredit.text('Banka', ({ credit }) => credit.bankName),
  ofCredit.status(KOS_BANK_LABELS, ({ credit }) => credit.bankStatus, 'Banka kararı', BANK_TONES),
  ofCredit.money('Talep edilen', ({ credit }) => credit.requestedMinor, { givesWay: true }),
  ofCredit.money('KOSGEB kabulü', ({ credit }) => credit.kosgebBasisMinor),
  ofCredit.money('Banka tahsisi', ({ credit }) => credit.bankAllocatedMinor),
  ofCredit.figure('Kullanılabilir kredi', ({ usable }) => usable),
  ofCredit.count('Vade (ay)', ({ credit }) => credit.termMonths),
];

export function CreditsTab(tab: TabProps) {
  const { view, query, actions, frozen, includeArchived } = tab;
  // Without the archive switch only rows with status 'aktif' remain; with it, every credit of the
  // view is shown.
  const shown = view.credits.filter(({ credit }) => includeArchived || credit.status === 'aktif');
  // Filtered once more, so an archived credit may appear in the table but adds no remarks. Each
  // sentence is prefixed with its bank, as the list mixes all credits: one credit with a summary
  // and two issues gives three notes.
  const notes = shown
    .filter(({ credit }) => credit.status === 'aktif')
    .flatMap(({ credit, summary, issues }) =>
      [summary, ...issues].map((sentence) => `${credit.bankName}: ${sentence}`),
    );
  return (
    <div className="grid grid-cols-1 gap-4">
      <RecordSection
        module="tesvik"
        query={query}
        title="Krediler"
        storageKey="tesvik.kosgeb-krediler"
        data={shown}
        columns={COLUMNS}
        recordOf={({ credit }) => credit}
        add={{ label: 'Kredi ekle', disabledReason: frozen, run: () => actions.open(creditForm(view)) }}
        empty="Programın kredisini bankasıyla ekleyin."
        rowActions={({ credit }) => [
          formAction(tab, 'Düzenle', credit, () => creditForm(view, credit)),
          actions.statusAction(credit, 'kredi', `${credit.bankName} kredisi`),
        ]}
      />
      <NoteList notes={notes} />
    </div>
  );
}
