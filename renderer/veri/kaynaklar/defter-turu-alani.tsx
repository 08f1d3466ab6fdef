import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { BOOK_TYPE_CODES, BOOK_TYPE_LABELS, type BookType } from '#shared/sirket/companies/book-types.ts';
import { type KartSecimi, kartDefteriSorulurMu } from './yeni-kart.ts';

interface Props {
  label: string;
  hint?: string;
  /** What holds while nothing is chosen here. */
  ortak?: BookType | null | undefined;
  value: BookType | null | undefined;
  onChange(value: BookType | null): void;
}

/** Asks for the book type of a new company card, which the source doesn't tell. */
export const DefterTuruAlani = ({ ortak, value, onChange, ...row }: Props) => (
  <SelectField
    {...row}
    emptyLabel={ortak ? `${BOOK_TYPE_LABELS[ortak]} (ortak seçim)` : 'Seçin'}
    options={BOOK_TYPE_CODES.map((code) => ({ value: code, label: BOOK_TYPE_LABELS[code] }))}
    value={value ?? ''}
    onChange={(chosen) => onChange(BOOK_TYPE_CODES.find((code) => code === chosen) ?? null)}
  />
);

interface CommonProps<Choice extends KartSecimi> {
  choices: Readonly<Record<string, Choice>>;
  onChange(choices: Record<string, Choice>): void;
}

/** Answers for all firms of a list at once; each may be changed afterwards. */
export function OrtakDefterTuru<Choice extends KartSecimi>({ choices, onChange }: CommonProps<Choice>) {
  const asked = Object.values(choices).filter(kartDefteriSorulurMu);
  if (asked.length < 2) return null;
  const [first] = asked;
  const common = asked.every(({ defterTuru }) => defterTuru === first?.defterTuru);
  return (
    <DefterTuruAlani
      label={`Defter türü kaynakta yazmayan ${asked.length} yeni firmanın defteri`}
      hint="Farklı olanı firmanın kendi satırında seçin."
      value={common ? first?.defterTuru : null}
      onChange={(defterTuru) =>
        onChange(
          Object.fromEntries(
            Object.entries(choices).map(([key, choice]) => [key, { ...choice, defterTuru }]),
          ),
        )
      }
    />
  );
}
