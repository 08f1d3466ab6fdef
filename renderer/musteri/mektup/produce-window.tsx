/*
 * Lets the user pick accounts of a period and has a reconciliation letter made for each chosen
 * one. The side, balance date and currency form one scope: the candidates are asked for with it
 * and the letters are ordered with it. The search narrows only what the table shows, while the
 * ticks live in a selection store that is matched against all candidates. Warnings of the answer
 * and of the chosen accounts are joined into one text that the user can accept before ordering.
 */
import { useMemo, useState } from 'react';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { selectionColumn } from '#kit/selection/selection-column.tsx';
import { SelectionStore, useTicked } from '#kit/selection/selection-store.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf } from '#kit/table/row-actions.ts';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { CariMektup, MektupAdayi } from '#shared/contracts/musteri/cari-mutabakat.ts';
import { CARI_MUTABAKAT_YON_ADLARI } from '#shared/musteri/mektup/codes.ts';
import { formatInteger } from '#shared/text/display.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { joinFacts } from '../common/actions.tsx';
import { Controls } from '../muavin/ledger-choice.tsx';

/**
 * The table and the selection work by id, so each candidate gets its anahtar as id as well.
 */
type Candidate = MektupAdayi & { id: string };

interface Props {
  period: { id: string; companyId: string; endDate: string };
  onClose(): void;
}

export function ProduceWindow({ period, onClose }: Props) {
  const [yon, setYon] = useState<CariMektup['yon']>('musteri');
  const [tarih, setTarih] = useState(period.endDate);
  // Empty means that no currency was picked: null is sent and the select shows the currency that
  // the answer names in kaynak.
  const [para, setPara] = useState('');
  const [reminder, setReminder] = useState('');
  const [search, setSearch] = useState('');
  /** The warning that the user accepted: another date may bring another. */
  const [accepted, setAccepted] = useState('');
  // Made once by the lazy initializer. A new store on each render would lose the ticks.
  const [store] = useState(() => new SelectionStore());

  // Shared by the query and the mutation, so the letters are ordered for the same side, date and
  // currency that the table was asked for. The reminder date stays out because it has no say in
  // which accounts are listed.
  const scope = { companyId: period.companyId, periodId: period.id, yon, tarih, para: para || null };
  const found = useApiQuery('cariMutabakat.adaylar', scope);
  // Until the answer is there the lists of currencies and warnings are empty, but adaylar stays
  // undefined, so that useTicked can tell "not loaded" from "no candidates".
  const { kaynak, neden, paralar = [], uyarilar = [], adaylar } = found.data ?? {};
  // Code and name are searched as one text, and both sides go through the same folding, so a
  // search may match either of them.
  const shown = useMemo(
    () =>
      (adaylar ?? [])
        .filter(({ anahtar, unvan }) =>
          normalizeForSearch(`${anahtar} ${unvan}`).includes(normalizeForSearch(search)),
        )
        .map((aday) => ({ ...aday, id: aday.anahtar })),
    [adaylar, search],
  );
  const visibleIds = shown.map(idOf);
  // A search finds one account after the other: what it hides stays chosen.
  const anahtarlar = useTicked(
    store,
    useMemo(() => adaylar?.map(({ anahtar }) => anahtar), [adaylar]),
  );
  // Taken from all candidates and not from the shown ones: the warnings of an account that the
  // search hides still count.
  const chosen = adaylar?.filter(({ anahtar }) => anahtarlar.includes(anahtar)) ?? [];
  // With A and B ticked and only B matching the search, visibleIds holds B and this gives 1.
  const hidden = anahtarlar.filter((anahtar) => !visibleIds.includes(anahtar)).length;
  // The Set drops repeated sentences: if the list warns "X" and two chosen accounts warn "X" and
  // "Y", the text is "X Y" and not "X X Y".
  const warning = [...new Set([...uyarilar, ...chosen.flatMap((aday) => aday.uyarilar)])].join(' ');
  // The acceptance is held as the text itself. When another tick, side or date changes the
  // warning, the texts differ and the box is unticked again without any reset.
  const confirmed = Boolean(warning) && accepted === warning;
  const produce = useApiMutation('cariMutabakat.uret', {
    // Accounts may be skipped while others get their letters. The message counts both but quotes
    // the reason of the first skipped one only, and it is a plain notice instead of a success when
    // nothing was made.
    onSuccess({ olusan, atlanan }) {
      const [skipped] = atlanan;
      (olusan.length ? notifySuccess : notifyInfo)(
        skipped
          ? `${formatInteger(olusan.length)} mektup hazırlandı, ${formatInteger(atlanan.length)} cari atlandı: ${skipped.neden}`
          : `${olusan.length} mektup hazırlandı.`,
      );
      // Closes after any answer that is not an error, even if all accounts were skipped. An error
      // leaves the window open with its ticks.
      onClose();
    },
    onError: notifyError,
  });
  const column = columnsOf<Candidate>(() => kaynak?.para ?? null);

  // The currency select stays in place once a currency was picked, even if the new scope offers
  // only one; otherwise the user could not leave that choice. The order button needs at least one
  // tick but does not wait for the warning to be accepted: it sends the state of the box along as
  // kapsamUyarisiOnaylandi.
  return (
    <WideDialog
      dirty={anahtarlar.length > 0}
      open
      onOpenChange={onClose}
      width={960}
      title="Mutabakat mektubu hazırla"
      description={joinFacts(kaynak?.etiket, kaynak?.not) || 'Bakiyeler dönemin muavininden alınır.'}
    >
      <div className="grid min-w-0 gap-3">
        <Controls>
          <SelectField
            className="w-40"
            label="Cari türü"
            options={labelOptions(CARI_MUTABAKAT_YON_ADLARI)}
            value={yon}
            onChange={(value) => setYon(value === 'satici' ? 'satici' : 'musteri')}
          />
          <DateField className="w-40" label="Bakiye tarihi" value={tarih} onChange={setTarih} />
          {(paralar.length > 1 || para) && (
            <SelectField
              className="w-32"
              label="Para birimi"
              options={paralar.map((code) => ({ value: code, label: code }))}
              value={para || (kaynak?.para ?? '')}
              onChange={setPara}
            />
          )}
          <DateField className="w-40" label="Hatırlatma tarihi" value={reminder} onChange={setReminder} />
          <TextField className="w-56" label="Cari ara" value={search} onChange={setSearch} />
        </Controls>
        <DataTable
          {...tabloDurumu(found)}
          data={shown}
          getRowId={idOf}
          caption="Cariler"
          exportable={false}
          maxHeight="36vh"
          columns={[
            selectionColumn<Candidate>({ store, visibleIds, labelOf: ({ unvan }) => unvan }),
            column.text('Cari kodu', ({ anahtar }) => anahtar),
            column.text('Unvan', ({ unvan }) => unvan),
            column.money('Bakiye (borç − alacak)', ({ bakiyeMinor }) => bakiyeMinor),
            column.text('Etkin mektup', ({ mevcutMektupNo }) => mevcutMektupNo, { givesWay: false }),
          ]}
          emptyState={<EmptyState compact title="Mektup hazırlanacak cari yok" description={neden} />}
        />
        {warning && (
          <CheckField
            label="Kapsam uyarısını okudum; mektuplar yine de hazırlansın"
            hint={warning}
            checked={confirmed}
            onChange={(checked) => setAccepted(checked ? warning : '')}
          />
        )}
        <div className="flex items-center justify-end gap-2">
          <p role="status" className="mr-auto text-muted text-sm">
            {hidden > 0 &&
              `${formatInteger(anahtarlar.length)} cari seçili, ${formatInteger(hidden)} tanesi aramada görünmüyor`}
          </p>
          <Button variant="outline" onClick={onClose}>
            Vazgeç
          </Button>
          <ActionButton
            disabled={produce.isPending}
            disabledReason={anahtarlar.length ? null : 'En az bir cari seçin.'}
            onClick={() =>
              produce.mutate({
                ...scope,
                anahtarlar,
                hatirlatmaTarihi: reminder || undefined,
                kapsamUyarisiOnaylandi: confirmed,
              })
            }
          >
            {anahtarlar.length ? `${anahtarlar.length} mektubu hazırla` : 'Mektupları hazırla'}
          </ActionButton>
        </div>
      </div>
    </WideDialog>
  );
}
