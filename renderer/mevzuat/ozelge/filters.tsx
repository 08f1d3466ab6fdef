/*
 * Lets the user narrow the list of rulings by subject, law, article and date range. Edits go into
 * a local draft, and the parent hears of them only on submit, when the whole draft is passed to
 * onChange. Clearing skips the draft and passes the empty filter straight up. The fields then
 * follow because the archive page gives this form a key built from the applied filter, which
 * mounts it afresh.
 */
import { FilterIcon } from 'lucide-react';
import { useState } from 'react';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { OzelgeListesi } from '#shared/contracts/mevzuat/arastirma.ts';
import { formatInteger } from '#shared/text/display.ts';

/** As they stand in the address, and as the report names them. */
export interface OzelgeSuzgeci {
  /**
   * An empty string means that the field does not filter, and this holds for the dates too.
   * Keeping every field a string lets one Boolean test find out whether any filter is set.
   */
  q: string;
  kanun: string;
  madde: string;
  bas: string;
  bit: string;
}

interface Props {
  suzgec: OzelgeSuzgeci;
  /**
   * Each option shows its count of rulings, such as "193 · name (12)". Without a name the
   * separator goes too, leaving "193 (12)".
   */
  kanunlar: OzelgeListesi['secenekler']['kanunlar'];
  onChange(suzgec: OzelgeSuzgeci): void;
}

const EMPTY: OzelgeSuzgeci = { q: '', kanun: '', madde: '', bas: '', bit: '' };

export function RulingFilters({ suzgec, kanunlar, onChange }: Props) {
  // useState reads suzgec on the first render only. A later change of the prop does not reach the
  // draft unless the parent remounts the form.
  const [typed, setTyped] = useState(suzgec);
  // Builds a change handler for one field. It copies the draft of the current render, so two
  // handlers called within the same render would keep only the second change.
  const set = (key: keyof OzelgeSuzgeci) => (value: string) => setTyped({ ...typed, [key]: value });
  // Looks at the applied filter, not the draft, so typing alone does not bring up the clear
  // button.
  const filtered = Object.values(suzgec).some(Boolean);
  return (
    <form
      className="flex flex-wrap items-end gap-3"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page again.
        event.preventDefault();
        onChange(typed);
      }}
    >
      <TextField
        className="min-w-80 flex-1"
        label="Konu"
        placeholder="kira istisnası"
        maxLength={200}
        value={typed.q}
        onChange={set('q')}
      />
      <SelectField
        className="w-64"
        label="Kanun"
        emptyLabel="Bütün kanunlar"
        value={typed.kanun}
        options={kanunlar.map(({ kanunNo, kanunAdi, adet }) => ({
          value: kanunNo,
          label: `${[kanunNo, kanunAdi].filter(Boolean).join(' · ')} (${formatInteger(adet)})`,
        }))}
        onChange={set('kanun')}
      />
      <TextField
        className="w-28"
        label="Madde"
        placeholder="geçici 17"
        maxLength={40}
        value={typed.madde}
        onChange={set('madde')}
      />
      <TextField className="w-36" label="İlk tarih" type="date" value={typed.bas} onChange={set('bas')} />
      <TextField className="w-36" label="Son tarih" type="date" value={typed.bit} onChange={set('bit')} />
      <Button type="submit">
        <FilterIcon />
        Süz
      </Button>
      {filtered && (
        <Button variant="ghost" onClick={() => onChange(EMPTY)}>
          Temizle
        </Button>
      )}
    </form>
  );
}
