import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import '#kit/theme/styles.css';
import { useApiMutation, useApiQuery } from './api/hooks.ts';

function Companies() {
  const [name, setName] = useState('');
  const companies = useApiQuery('companies.list', {});
  const create = useApiMutation('companies.create', { invalidate: ['companies.list'] });
  return (
    <main>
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

const root = document.getElementById('root');
if (!root) throw new Error('Uygulama kökü (#root) bulunamadı.');
createRoot(root).render(
  <QueryClientProvider client={new QueryClient()}>
    <Companies />
  </QueryClientProvider>,
);
