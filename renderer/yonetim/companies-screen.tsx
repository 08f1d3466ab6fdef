/*
 * Lists companies and adds one from a single name field; creating one names `companies.list` for
 * invalidation, so the list can take up the new row.
 */
import { useState } from 'react';
import { useApiMutation, useApiQuery } from '../app/api/hooks.ts';

export function CompaniesScreen() {
  const [name, setName] = useState('');
  const companies = useApiQuery('companies.list', {});
  const create = useApiMutation('companies.create', { invalidate: ['companies.list'] });
  // The code sent is the current time in milliseconds, and the field keeps its text after adding.
  return (
    <main>
      <h1>Şirketler ve dönemler</h1>
      <input aria-label="Şirket unvanı" value={name} onChange={(event) => setName(event.target.value)} />
      <button type="button" onClick={() => create.mutate({ code: String(Date.now()), name })}>
        Ekle
      </button>
      <ul>
        {companies.data?.map((company) => (
          <li key={company.id}>{company.name}</li>
        ))}
      </ul>
    </main>
  );
}
