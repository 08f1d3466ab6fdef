import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { DuplicateDocumentNote } from '#shared/contracts/analiz/defter.ts';
import { formatInteger } from '#shared/text/display.ts';

interface Props {
  duplicates: readonly DuplicateDocumentNote[];
  entryCount: number;
  accepted: boolean;
  onAccept(accepted: boolean): void;
}

export function DuplicatesStep({ duplicates, entryCount, accepted, onAccept }: Props) {
  if (!duplicates.length)
    return <p>Tekrar eden belge numarası yok. {formatInteger(entryCount)} kayıt deftere eklenmeye hazır.</p>;
  return (
    <div className="grid gap-4">
      <p>Bu belge numaraları birden çok kayıtta geçiyor. Aynı belge iki kez girilmiş olabilir.</p>
      <PlainTable caption="Tekrar eden belge numaraları" headers={['Belge no', 'Satırlar', 'Nerede']}>
        {duplicates.map(({ documentNo, rowNos, existing }) => (
          <tr key={`${documentNo}:${rowNos[0]}`}>
            <th scope="row">{documentNo}</th>
            <td className="tabular-nums">{rowNos.join(', ')}</td>
            <td>{existing ? 'Deftere daha önce kaydedilmiş' : 'Dosyada tekrar ediyor'}</td>
          </tr>
        ))}
      </PlainTable>
      <CheckField
        label="Tekrarlı belge numaralarını onaylıyorum; kayıtlar yine de eklensin"
        checked={accepted}
        onChange={onAccept}
      />
    </div>
  );
}
