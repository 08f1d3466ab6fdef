/*
 * Renders a code field with a native suggestion list, both fed by one query for the
 * classification. The value lives with the caller: typing or picking passes through a pattern that
 * keeps only the code, then goes up. The value that comes back is looked up in the loaded sections
 * to word the line under the field.
 */
import { Input } from '#kit/primitives/input.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { naceDivisionOf } from '#shared/sirket/companies/nace.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';

type NaceList = OperationOutput<'sektor.naceListesi'>;

/** The text of a chosen suggestion, of which only the code is kept. */
const CODE_WITH_NAME = /^(\d{2}(?:\.\d{1,2}){0,2})\s+—/;

/**
 * Cuts the value down to its division code and takes the first section that holds it. Null means
 * either an unknown division or a list that has not loaded, so `lineOf` looks at the list again to
 * tell them apart.
 */
function divisionOf(value: string, list: NaceList | undefined) {
  const code = naceDivisionOf(value);
  for (const section of list?.sections ?? []) {
    const division = section.divisions.find((candidate) => candidate.code === code);
    if (division) return { section, division };
  }
  return null;
}

/** What the typed code means, below the field. */
function lineOf(value: string, list: NaceList | undefined): string {
  if (!value.trim()) return 'NACE Rev.2 kodu sektör kıyası ve sektör bandı için gerekir.';
  const found = divisionOf(value, list);
  if (found)
    return `${found.section.code} · ${found.section.name} › ${found.division.code} · ${found.division.name}`;
  // While the list is absent or empty this gives an empty string, which hides the line; a valid
  // code is not called unknown during loading.
  return list?.sections.length ? 'Bu kodun bölümü NACE Rev.2 listesinde yok; kodu kontrol edin.' : '';
}

interface Props {
  id: string;
  value: string;
  onChange(value: string): void;
  onBlur?(): void;
  invalid?: boolean;
}

/** Takes a NACE code and offers the divisions of the classification by code and name. */
export function NaceSecici({ id, value, onChange, onBlur, invalid }: Props) {
  // An infinite stale time keeps the loaded list from counting as old, so mounting the field again
  // does not fetch it for staleness.
  const { data } = useApiQuery('sektor.naceListesi', {}, { staleTime: Number.POSITIVE_INFINITY });
  const listId = `${id}-bolumler`;
  const lineId = `${id}-anlami`;
  const line = lineOf(value, data);
  return (
    <div className="grid gap-1.5">
      <Input
        id={id}
        list={listId}
        value={value}
        autoComplete="off"
        placeholder="Kod veya faaliyet adı yazın (ör. 28 veya makine)"
        onChange={(event) => onChange(event.target.value.replace(CODE_WITH_NAME, '$1'))}
        onBlur={onBlur}
        {...(invalid ? { 'aria-invalid': true } : line && { 'aria-describedby': lineId })}
      />
      <datalist id={listId}>
        {data?.sections.map((section) =>
          section.divisions.map((division) => (
            <option key={division.code} value={division.code}>
              {`${division.code} — ${division.name} (${section.code} · ${section.name})`}
            </option>
          )),
        )}
      </datalist>
      {line && (
        <p
          id={lineId}
          data-nace-bolumu={divisionOf(value, data)?.division.code ?? ''}
          className="text-muted text-xs"
        >
          {line}
        </p>
      )}
    </div>
  );
}
