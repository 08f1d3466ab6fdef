/*
 * Lists database tables that might hold the company's book, each with a badge saying that it has
 * yet to be verified. It is for information: nothing can be picked or read from here.
 */
import { Card } from '#kit/fields/card.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { useApiQuery } from '../../../app/api/hooks.ts';

/** Tables of the company's accounting program that may hold its book. */
export function ProgramKesfi({ companyId }: { companyId: string }) {
  const { data } = useApiQuery('defter.programKesfi', { companyId });
  // Draws nothing while loading, nor when the first request fails.
  if (!data) return null;
  // The key includes the data source, since two sources may have a table of the same schema and
  // name.
  return (
    <Card title="Muhasebe programından okuma">
      <p className="text-muted text-sm">{data.message}</p>
      {data.candidates.length > 0 && (
        <ul className="grid gap-2 text-sm">
          {data.candidates.map(({ dataSourceId, schema, table }) => (
            <li key={`${dataSourceId}:${schema}.${table}`} className="flex items-center gap-3">
              <span className="font-mono">{`${schema}.${table}`}</span>
              <StatusBadge
                tone="warning"
                label="Doğrulanmalı"
                description="Tablo adı keşif kalıbına uyuyor; içeriği doğrulanmadan kayıt okunmaz."
              />
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}
