/*
 * Lists a company's reconciliation letters for the selected period and carries each from
 * preparation to reply. LettersPage waits for a company, LettersContent loads and searches the
 * letters, and useLetterActions decides which steps a row offers. The forms and the archive dialog
 * belong to that hook, but the page has to render them. Company, period and the archive filter go
 * to the query, while the search works on the rows already loaded.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { type ContractForm, useContractForm } from '#kit/form/use-contract-form.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { FilterBar, type FilterDefinition } from '#kit/page/filter-bar.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { handleActionError } from '#kit/record/action-error.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { CariMektup } from '#shared/contracts/musteri/cari-mutabakat.ts';
import { bakiyeYonu } from '#shared/musteri/mektup/balances.ts';
import { CARI_MUTABAKAT_KANAL_ADLARI } from '#shared/musteri/mektup/codes.ts';
import { CARI_MUTABAKAT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { ARCHIVE_FILTER } from '../../nakit/common/filters.tsx';
import { CompanyGate, CustomerHeader } from '../common/access-gate.tsx';
import { AddAction, holding, joinFacts, Remark, useArchive } from '../common/actions.tsx';
import { reminderForm, replyForm, sendingForm } from './forms.ts';
import { ProduceWindow } from './produce-window.tsx';
import { bakiyeYonuMetni, mektupOzetiOlustur, mektupRozeti, SIDES } from './texts.ts';

const TITLE = 'Mutabakat mektupları';

/**
 * The key 'ara' is the name under which LettersContent reads the search text back, so the two have
 * to change together.
 */
const FILTERS: FilterDefinition[] = [
  { kind: 'search', key: 'ara', label: 'Mektup no ya da cari ara' },
  ARCHIVE_FILTER,
];

/**
 * The amount is drawn without its sign. If ours is 100000 and theirs -40000, the cell shows the
 * amount for 40000, and a remark names their side when bakiyeYonu differs for the two. A
 * difference of null or 0 is not shown.
 */
function ReplyCell({ letter }: { letter: CariMektup }) {
  const { bakiyeMinor, karsiBakiyeMinor, farkMinor, aciklama, para } = letter;
  // Null means that no balance was reported. A reported 0 goes on and is drawn as an amount.
  if (karsiBakiyeMinor === null) return EMPTY_VALUE;
  return (
    <>
      <span className="block tabular-nums">{formatMoneyMinor(Math.abs(karsiBakiyeMinor), para)}</span>
      {/* Without it the difference would seem wrong. */}
      {bakiyeYonu(karsiBakiyeMinor) !== bakiyeYonu(bakiyeMinor) && (
        <Remark text={SIDES[bakiyeYonu(karsiBakiyeMinor)]} />
      )}
      {Boolean(farkMinor) && (
        <span className="block text-danger text-xs tabular-nums">{`Fark: ${formatMoneyMinor(farkMinor, para)}`}</span>
      )}
      <Remark text={aciklama} />
    </>
  );
}

const column = columnsOf<CariMektup>(({ para }) => para);
/**
 * Several columns draw their own cell with a second line. What that line says has to be repeated
 * in exportValue where it should also reach an export, because the cell's markup is separate from
 * the column's value.
 */
const COLUMNS: DataColumn<CariMektup>[] = [
  {
    ...column.text('Cari', ({ unvan, letterNo }) => joinFacts(unvan, letterNo), {
      wrap: true,
      // Adds the letter's date, which the column's plain value lacks and the cell shows in its
      // remark.
      exportValue: ({ unvan, letterNo, tarih }) => joinFacts(unvan, letterNo, formatDate(tarih)),
    }),
    cell: ({ unvan, letterNo, tarih }) => (
      <>
        {unvan}
        <Remark text={joinFacts(letterNo, formatDate(tarih))} />
      </>
    ),
  },
  {
    ...column.text('Bakiyemiz', bakiyeYonuMetni, {
      wrap: true,
      // Carries the outdated notice into the export; otherwise the balance would stand there
      // without the warning seen on screen.
      exportValue: (letter) => joinFacts(bakiyeYonuMetni(letter), letter.outdated),
    }),
    cell: (letter) => (
      <>
        {bakiyeYonuMetni(letter)}
        {letter.outdated && <span className="block text-danger text-xs">{letter.outdated}</span>}
      </>
    ),
  },
  {
    id: 'durum',
    header: 'Durum',
    // Reads the label from the same function as the badge, so the column's value and the text on
    // screen cannot drift apart.
    accessorFn: (letter) => mektupRozeti(letter).label,
    cell: (letter) => (
      <>
        <StatusBadge {...mektupRozeti(letter)} />
        <Remark
          text={
            letter.gonderimTarihi &&
            joinFacts(
              formatDate(letter.gonderimTarihi),
              letter.kanal && CARI_MUTABAKAT_KANAL_ADLARI[letter.kanal],
            )
          }
        />
      </>
    ),
  },
  {
    ...column.money('Yanıt', ({ karsiBakiyeMinor }) => karsiBakiyeMinor),
    // Replaces only the drawing. The column's value stays the signed balance, while ReplyCell
    // shows the amount without a sign.
    cell: (letter) => <ReplyCell letter={letter} />,
  },
  column.date('Hatırlatma', ({ hatirlatmaTarihi }) => hatirlatmaTarihi, { givesWay: true }),
  {
    id: 'dosya',
    header: 'Dosya',
    meta: { exportable: false },
    // The cell holds a button and no value, hence the column is kept out of exports. The letter's
    // id tells the report which letter to produce.
    cell: ({ id, letterNo }) => (
      <RaporAlDugmesi
        size="sm"
        etiket="Al"
        baslik={letterNo}
        code={CARI_MUTABAKAT_REPORT_CODE}
        params={{ mektup: id }}
        formats={['pdf', 'docx']}
        yorumSecenegi={false}
      />
    ),
  },
];

/**
 * Returns the row actions together with the drawer and the dialog they open. A caller that leaves
 * out dialogs gets menu entries with nothing to show.
 */
function useLetterActions() {
  const { reasonFor } = usePermission();
  const cache = useQueryClient();
  const form = useContractForm();
  const archive = useArchive('cariMutabakat.arsivle', 'Mektup');
  // The call can succeed without creating anything: a durum other than 'olusturuldu' is reported
  // as a task that already exists.
  const openTask = useApiMutation('cariMutabakat.gorevOlustur', {
    onSuccess: ({ durum }) =>
      notifySuccess(
        durum === 'olusturuldu'
          ? 'Görev açıldı. Günlük Finans ekranının Bugün sekmesinde görünür.'
          : 'Bu mektup için görev zaten açılmış.',
      ),
    // Hands over a way to refresh all cached queries, since the letter on screen may no longer
    // match the stored one.
    onError: (error) => handleActionError(error, () => cache.invalidateQueries()),
  });
  // The steps depend on the stage. Before a reply the letter can be marked as sent, or have that
  // corrected, and be given a reminder. Once asama is 'yanit_geldi' both disappear and the reply
  // can be corrected. With yanit 'mutabik_degil' and no gorevId, the menu holds correcting the
  // reply, opening a task and the archive action.
  function rowActions(letter: CariMektup): RowAction<CariMektup>[] {
    const { id, version, status, asama, yanit, gorevId } = letter;
    // An archived letter offers nothing but its archive action, so none of the steps below can
    // change it.
    if (status === 'arsiv') return [archive.action(letter)];
    // The form is built on the click, not while the menu is put together, so a default of today is
    // the day of the click.
    const edit = (label: string, formOf: (edited: CariMektup) => ContractForm) =>
      rowAction<CariMektup>(label, () => form.open(formOf(letter)), archive.editReason);
    const answered = asama === 'yanit_geldi';
    // Steps that do not apply are passed as false. The task entry stays in the menu after a task
    // was opened, but with another label and the reason why it cannot be opened again; before
    // that, the reason comes from the user's permission.
    return holding(
      !answered &&
        edit(
          asama === 'hazirlandi' ? 'Gönderildi olarak işaretle' : 'Gönderim bilgisini düzelt',
          sendingForm,
        ),
      !answered && edit('Hatırlatma tarihi', reminderForm),
      edit(answered ? 'Yanıtı düzelt' : 'Yanıt gir', replyForm),
      yanit === 'mutabik_degil' &&
        rowAction<CariMektup>(
          gorevId ? 'Görev açıldı (Günlük Finans, Bugün sekmesi)' : 'Fark için görev aç',
          () => openTask.mutate({ id, version, vade: null }),
          gorevId ? 'Bu mektup için görev zaten açıldı.' : reasonFor('create', 'musteri'),
        ),
      archive.action(letter),
    );
  }
  return {
    rowActions,
    dialogs: (
      <>
        {form.drawer}
        {archive.dialog}
      </>
    ),
  };
}

/**
 * A period may be missing. The list is then asked for without one, the button for preparing
 * letters gives a reason, and ProduceWindow is not mounted.
 */
function LettersContent({ companyId }: { companyId: string }) {
  const { period } = useAppContext();
  const [filters, setFilters] = useUrlFilters();
  const [producing, setProducing] = useState(false);
  const list = useApiQuery('cariMutabakat.liste', {
    companyId,
    periodId: period?.id,
    includeArchived: filters.arsiv === true,
  });
  const { rowActions, dialogs } = useLetterActions();
  // The fallback keeps a missing filter from becoming the search text "undefined". Letters go
  // through the same normalisation, so the two sides are comparable.
  const sought = normalizeForSearch(String(filters.ara ?? ''));
  // An empty search matches every letter, because each string includes the empty one. Before the
  // data arrives the result stays undefined, not an empty list. The memo keeps the same array
  // until the data or the search text changes.
  const shown = useMemo(
    () =>
      list.data?.items.filter(({ letterNo, unvan, anahtar }) =>
        normalizeForSearch(joinFacts(letterNo, unvan, anahtar)).includes(sought),
      ),
    [list.data, sought],
  );
  // One element used both in the header and in the empty table, so the two buttons share their
  // disabled reason.
  const produce = (
    <AddAction
      label="Mektup hazırla"
      disabledReason={period ? null : 'Üst çubuktan bir dönem seçin.'}
      onClick={() => setProducing(true)}
    />
  );

  // The summary is made from the ozet of the answer, not from the shown rows, so searching does
  // not change it. An empty table says that nothing matched when there is a search text, and
  // otherwise invites the user to prepare letters. ProduceWindow is unmounted on closing, so its
  // own state starts anew the next time.
  return (
    <>
      <CustomerHeader
        title={TITLE}
        description="Carilerden dönem sonu bakiyesinin teyidini isteyin ve yanıtları izleyin."
        actions={produce}
        ozet={
          list.data ? { girdi: mektupOzetiOlustur(list.data.ozet) } : list.isPending && { yukleniyor: true }
        }
      />
      <DataTable
        {...tabloDurumu(list)}
        data={shown}
        columns={COLUMNS}
        getRowId={idOf}
        caption={TITLE}
        storageKey="musteri.mektuplar"
        exportCompanyIds={[companyId]}
        rowActions={rowActions}
        toolbar={<FilterBar filters={FILTERS} values={filters} onChange={setFilters} />}
        emptyState={
          sought ? (
            <EmptyState compact title="Aramaya uyan mektup yok" />
          ) : (
            <EmptyState
              title="Henüz mektup yok"
              description="Mektuplar dönemin muavinindeki bakiyelerden hazırlanır."
              action={produce}
            />
          )
        }
      />
      {producing && period && <ProduceWindow period={period} onClose={() => setProducing(false)} />}
      {dialogs}
    </>
  );
}

/**
 * The content is a function of the company id, so its queries start only after CompanyGate has
 * called it with one.
 */
export const LettersPage = () => (
  <CompanyGate title={TITLE}>{(companyId) => <LettersContent companyId={companyId} />}</CompanyGate>
);
