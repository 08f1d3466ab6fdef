/*
 * Gathers a topic, an optional document kind and an optional date range, and hands them to the
 * caller as one request. It runs no search itself: onSearch receives the request, and suruyor
 * comes back as a prop that locks the button and changes its label. The field values live in
 * useKeptEntries under fixed keys, one key per field.
 */
import { SearchIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { MEVZUAT_TUR_ADLARI, MEVZUAT_TURLERI_DTO } from '#shared/mevzuat/kayit/kinds.ts';

export type ArastirmaIstegi = OperationInput<'mevzuat.arastirmaYap'>;

/**
 * Measured on the trimmed topic, so blanks don't count: " kd " has length 2 and keeps the button
 * disabled, while "kdv" is enough.
 */
const SHORTEST_TOPIC = 3;
export const SOURCES_WANTED = 25;

interface Props {
  suruyor: boolean;
  onSearch(request: ArastirmaIstegi): void;
}

export function ResearchForm({ suruyor, onSearch }: Props) {
  const [konu, setKonu] = useKeptEntries('mevzuat.arastirma.konu', '', { shared: true });
  const [tur, setTur] = useKeptEntries('mevzuat.arastirma.tur', '', { shared: true });
  const [baslangic, setBaslangic] = useKeptEntries('mevzuat.arastirma.baslangic', '', { shared: true });
  const [bitis, setBitis] = useKeptEntries('mevzuat.arastirma.bitis', '', { shared: true });
  const topic = konu.trim();
  return (
    <Card
      title="Yeni araştırma"
      description="Konuyu yazın; kanun numarası ya da madde de yazabilirsiniz. Arama yalnız yerel depoda yapılır."
    >
      <form
        className="flex flex-wrap items-end gap-3"
        onSubmit={(event) => {
          event.preventDefault();
          // The chosen kind becomes a list by filtering the known kinds: a known value gives a
          // list of one, and anything else, such as the empty start value, gives an empty list. An
          // empty date goes out as null, and the topic goes out trimmed although the field keeps
          // what was typed.
          onSearch({
            konu: topic,
            turler: MEVZUAT_TURLERI_DTO.filter((known) => known === tur),
            baslangic: baslangic || null,
            bitis: bitis || null,
            limit: SOURCES_WANTED,
          });
        }}
      >
        <TextField
          className="w-full"
          label="Konu"
          placeholder="193 sayılı Kanun mesken kira istisnası"
          maxLength={300}
          value={konu}
          onChange={setKonu}
        />
        <SelectField
          className="w-48"
          label="Belge türü"
          emptyLabel="Bütün türler"
          value={tur}
          options={labelOptions(MEVZUAT_TUR_ADLARI)}
          onChange={setTur}
        />
        <TextField className="w-36" label="İlk tarih" type="date" value={baslangic} onChange={setBaslangic} />
        <TextField className="w-36" label="Son tarih" type="date" value={bitis} onChange={setBitis} />
        <ActionButton
          type="submit"
          permission="edit"
          module="uyum"
          disabled={suruyor || topic.length < SHORTEST_TOPIC}
        >
          <SearchIcon />
          {suruyor ? 'Aranıyor…' : 'Araştır'}
        </ActionButton>
      </form>
    </Card>
  );
}
