/*
 * Shows which documents or entries occur more than once and asks what to do with them. The choice
 * is held by the parent and comes back as a prop, so the boxes merely mirror it. Without repeats a
 * single sentence says how many entries are ready.
 */
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { DuplicateDocumentNote } from '#shared/contracts/analiz/defter.ts';
import { formatInteger } from '#shared/text/display.ts';

/**
 * Null stands for no answer yet.
 */
export type RepeatChoice = 'yeni' | 'hepsi' | null;

interface Props {
  duplicates: readonly DuplicateDocumentNote[];
  entryCount: number;
  /** What the user has them do. */
  choice: RepeatChoice;
  onChoose(choice: RepeatChoice): void;
}

export function DuplicatesStep({ duplicates, entryCount, choice, onChoose }: Props) {
  if (!duplicates.length)
    return (
      <p>Tekrar eden belge ya da kayıt yok. {formatInteger(entryCount)} kayıt deftere eklenmeye hazır.</p>
    );
  // Both boxes write to the one choice, so ticking one clears the other, and unticking returns to
  // null. Skipping what the book has is offered when at least one repeat is already there; repeats
  // within the file alone leave just the consent. The first row number is part of the key because
  // a document number may head several notes.
  return (
    <div className="grid gap-4">
      <p>Bu belgeler ya da kayıtlar birden çok kez geçiyor; aynısı iki kez girilmiş olabilir.</p>
      <PlainTable caption="Tekrar eden kayıtlar" headers={['Belge ya da kayıt', 'Satırlar', 'Nerede']}>
        {duplicates.map(({ documentNo, rowNos, existing }) => (
          <tr key={`${documentNo}:${rowNos[0]}`}>
            <th scope="row">{documentNo}</th>
            <td className="tabular-nums">{rowNos.join(', ')}</td>
            <td>{existing ? 'Deftere daha önce kaydedilmiş' : 'Dosyada tekrar ediyor'}</td>
          </tr>
        ))}
      </PlainTable>
      {duplicates.some(({ existing }) => existing) && (
        <CheckField
          label="Defterde olanları atla; yalnız yeni kayıtlar eklensin"
          checked={choice === 'yeni'}
          onChange={(checked) => onChoose(checked ? 'yeni' : null)}
        />
      )}
      <CheckField
        label="Tekrarlı belge numaralarını onaylıyorum; kayıtlar yine de eklensin"
        checked={choice === 'hepsi'}
        onChange={(checked) => onChoose(checked ? 'hepsi' : null)}
      />
    </div>
  );
}
