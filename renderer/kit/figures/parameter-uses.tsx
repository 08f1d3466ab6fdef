import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import type { ParameterUse } from '#shared/parametre/uses.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { Notice } from '../fields/notice.tsx';
import { openScreen } from '../page/open-screen.ts';
import { StatusBadge } from '../page/status-badge.tsx';
import { Button } from '../primitives/button.tsx';
import { PlainTable } from '../table/plain-table.tsx';

const LEDGER = '/uyum/yasal-parametreler';

/** The legal values that a calculation lacked, each with the way to its entry. */
export function MissingParameters({ missing }: { missing: readonly { code: string; note: string }[] }) {
  if (!missing.length) return null;
  return (
    <Notice tone="warning">
      <ul className="grid max-h-60 gap-1.5 overflow-y-auto">
        {missing.map(({ code, note }) => (
          <li key={code} className="wrap-anywhere">
            {note}{' '}
            <Button variant="link" size="sm" onClick={() => openScreen(LEDGER, { kod: code, yeni: 'evet' })}>
              Parametreler'e ekle
            </Button>
          </li>
        ))}
      </ul>
    </Notice>
  );
}

/** The legal values on which a result rests. One with a `source` is a built-in start value. */
export function UsedParameters({ used }: { used: readonly (ParameterUse & { source?: string })[] }) {
  if (!used.length) return <p className="text-muted text-sm">Bu hesapta yasal parametre kullanılmadı.</p>;
  return (
    <PlainTable
      caption="Kullanılan yasal parametreler"
      headers={['Parametre', 'Değer', 'Yürürlük', 'Dayanak', 'Durum']}
    >
      {used.map(({ code, name, value, validFrom, basis, status, source }) => (
        <tr key={`${code} ${validFrom}`}>
          <th scope="row">
            <button
              type="button"
              className="text-left text-accent hover:underline"
              onClick={() => openScreen(LEDGER, { kod: code })}
            >
              {name ?? code}
            </button>
          </th>
          <td className="wrap-anywhere min-w-24 tabular-nums">{usedParameterText({ code, value })}</td>
          <td className="tabular-nums">{formatDateTR(validFrom)}</td>
          <td className="text-muted">{basis}</td>
          <td>
            {status === 'ONAYLI' ? (
              'Onaylı'
            ) : (
              <StatusBadge tone="warning" label={source ? 'Başlangıç değeri' : 'Doğrulanmalı'} />
            )}
          </td>
        </tr>
      ))}
    </PlainTable>
  );
}
