import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { RouterProvider } from '@tanstack/react-router';
import { createRoot } from 'react-dom/client';
import '#kit/theme/styles.css';
import { createAppRouter } from './router.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('Uygulama kökü (#root) bulunamadı.');
document.body.dataset.zvScreen = 'ana';
createRoot(root).render(
  <QueryClientProvider client={new QueryClient()}>
    <RouterProvider router={createAppRouter()} />
  </QueryClientProvider>,
);
