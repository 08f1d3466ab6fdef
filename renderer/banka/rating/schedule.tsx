/*
 * Draws the rating schedule as a table grouped by section and lets the user fill in the rows that
 * are not calculated. Schedule holds the entries in two maps by row code, nitel for choices and
 * elle for typed values, and hands each row its own value and change handler. Typed values are
 * turned into display text on the way in and back into the stored form on the way out. Points are
 * read from the loaded state, so they do not move while typing.
 */
import { Fragment } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CellInput } from '#kit/fields/controlled-fields.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { handleActionError } from '#kit/record/action-error.ts';
import { usePermission } from '#kit/session/permission.ts';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiMutation } from '#renderer/app/api/hooks.ts';
import { ownValue } from '#shared/banka/rating/score.ts';
import { RATING_BIRIM_ETIKETLERI } from '#shared/banka/rating/template.ts';
import { degerMetni, saklananDeger, shortNumber, yazilanDeger } from '#shared/banka/rating/texts.ts';
import type { RatingRow, RatingState } from '#shared/contracts/banka/rating.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { plainOptions } from '../frame/lookups.ts';

/**
 * Five headings for the five cells of a row; the group and empty rows span them by this array's
 * length, so a column added here widens those as well.
 */
const HEADERS = ['Kod', 'Gösterge', 'Değer / seçim', 'Puan', 'En yüksek puan'];
/**
 * Right-aligns the cells from the fourth on, the two point columns. A group heading is a single
 * spanning cell and thus the first child, so it stays on the left.
 */
const RIGHT_FIGURES = '[&_:is(th,td):nth-child(n+4)]:text-right';

interface RowProps {
  row: RatingRow;
  value: string;
  onChange(value: string): void;
  disabled: boolean;
}

/**
 * One row kind gives one control: 'oran' is plain text, 'nitel' a choice and the rest a number
 * field.
 */
function RowInput({
  row: { kod, ad, girdi, birim, deger, secenekler },
  value,
  onChange,
  disabled,
}: RowProps) {
  // A ratio is shown from the row's own deger and ignores value and onChange, so it cannot be
  // edited here.
  if (girdi === 'oran') return <span className="tabular-nums">{degerMetni(deger?.value, birim)}</span>;
  if (girdi === 'nitel') {
    const options = plainOptions(secenekler.map(({ etiket }) => etiket));
    return (
      <OptionSelect
        id={`secim-${kod}`}
        label={`${ad} seçimi`}
        size="sm"
        emptyLabel="Seçim yapılmadı"
        {...{ value, onChange, options, disabled }}
      />
    );
  }
  // A row without a unit leaves this empty, and the label then drops its brackets. The fieldset
  // below passes the disabled state to the input inside it, as browsers disable the controls of a
  // disabled fieldset.
  const unit = birim && RATING_BIRIM_ETIKETLERI[birim];
  return (
    <fieldset disabled={disabled} className="flex items-center gap-2">
      <CellInput
        numeric
        label={`${ad} değeri${unit ? ` (${unit})` : ''}`}
        maxLength={30}
        {...{ value, onChange }}
      />
      <span className="text-muted">{unit}</span>
    </fieldset>
  );
}

/**
 * The props go on to RowInput unchanged. A reason in neden, when there is one, stands below the
 * input, next to the value it concerns.
 */
function CetvelSatiri(props: RowProps) {
  const { kod, ad, kaynakMetni, neden, puan, agirlik } = props.row;
  return (
    <tr>
      <td className="text-muted">{kod}</td>
      <th scope="row">
        {ad}
        <span className="block text-muted text-xs">{kaynakMetni}</span>
      </th>
      <td className="w-72">
        <RowInput {...props} />
        {neden && <span className="mt-1 block text-muted text-xs">{neden}</span>}
      </td>
      <td>
        <Figure value={puan} format="number" />
      </td>
      <td className="tabular-nums">{shortNumber(agirlik)}</td>
    </tr>
  );
}

/**
 * Keeps the table and its headings visible when there is no template, with one spanning row in
 * place of the data.
 */
export const EmptySchedule = () => (
  <Card
    title="Cetvel satırları"
    description="Şablon yüklenmediği için cetvel boştur; ağırlık, eşik ve puan uydurulmaz."
    className="grid-cols-1"
  >
    <PlainTable caption="Banka derecelendirme cetveli (boş)" headers={HEADERS} className={RIGHT_FIGURES}>
      <tr>
        <td colSpan={HEADERS.length} className="text-center text-muted">
          Şablon yüklenmemiş: satır yok.
        </td>
      </tr>
    </PlainTable>
  </Card>
);

/**
 * Changes the texts and leaves the keys alone. It is used in both directions, with yazilanDeger on
 * loading and saklananDeger on saving.
 */
const mapValues = (texts: Readonly<Record<string, string>>, change: (text: string) => string) =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, change(text)]));

/** Changes are held here until they are saved; the points follow then. */
export function Schedule({
  companyId,
  periodId,
  state,
  onStale,
}: {
  companyId: string;
  periodId: string | null;
  state: RatingState;
  onStale(): Promise<unknown>;
}) {
  // The loaded inputs in the form the user would type them. This is both the starting point of the
  // entries and the yardstick for unchanged, so both sides must pass through the same conversion.
  const typed = { ...state.girdi, elle: mapValues(state.girdi.elle, yazilanDeger) };
  const [inputs, setInputs] = useKeptEntries(`banka.derecelendirme.${periodId}`, typed, {
    version: state.girdiSurumu,
    toSave: 'derecelendirme girdileri',
  });
  // A null reason means editing is allowed; any other answer locks the inputs.
  const disabled = usePermission().reasonFor('edit', 'banka') !== null;
  const { mutate, isPending } = useApiMutation('bankaRating.girdiKaydet', {
    onSuccess: () => notifySuccess('Cetvel girdileri kaydedildi.'),
    // The handler also receives onStale, with which the parent's state can be read again. The
    // promise is deliberately not awaited, hence the void.
    onError: (error) => void handleActionError(error, onStale),
  });
  // Ties a row to its entry in the right map. Changing row 'K1' of kind 'nitel' to 'İyi' gives
  // nitel {..., K1: 'İyi'} and leaves elle as it was. A row with no entry gets '', which keeps its
  // input controlled. Ratio rows also fall under elle, but their value is not displayed.
  const bound = (row: RatingRow) => {
    const kind = row.girdi === 'nitel' ? 'nitel' : 'elle';
    const onChange = (value: string) =>
      setInputs({ ...inputs, [kind]: { ...inputs[kind], [row.kod]: value } });
    return { row, disabled, onChange, value: ownValue(inputs[kind], row.kod) ?? '' };
  };
  // Compared by content, since each change makes new objects: typing 6 over 5 and then 5 again
  // counts as unchanged and disables the save button once more.
  const unchanged = canonicalJson(inputs) === canonicalJson(typed);
  // The save carries the version of the loaded state along with both maps. Map.groupBy keeps the
  // sections in the order they first appear and gathers rows of the same group even if they are
  // not adjacent.
  return (
    <Card
      title="Cetvel satırları"
      description="Seçimleri yapıp değerleri yazın; puanlar kaydedince yenilenir."
      className="grid-cols-1"
      actions={
        <ActionButton
          permission="edit"
          module="banka"
          disabled={isPending || unchanged}
          onClick={() =>
            mutate({
              companyId,
              periodId,
              nitel: inputs.nitel,
              elle: mapValues(inputs.elle, saklananDeger),
              version: state.girdiSurumu,
            })
          }
        >
          Girdileri kaydet
        </ActionButton>
      }
    >
      <PlainTable caption="Banka derecelendirme cetveli" headers={HEADERS} className={RIGHT_FIGURES}>
        {[...Map.groupBy(state.satirlar, (row) => row.grup)].map(([group, rows]) => (
          <Fragment key={group}>
            <tr>
              <td colSpan={HEADERS.length} className="font-semibold">
                {group}
              </td>
            </tr>
            {rows.map((row) => (
              <CetvelSatiri key={row.kod} {...bound(row)} />
            ))}
          </Fragment>
        ))}
      </PlainTable>
    </Card>
  );
}
