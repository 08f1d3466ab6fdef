import { createRoot } from 'react-dom/client';
import '#kit/theme/styles.css';
import { App } from './app.tsx';

const root = document.getElementById('root');
if (!root) throw new Error('Uygulama kökü (#root) bulunamadı.');
// The screen that stands in for a failed one reports the failure itself, once.
createRoot(root, { onCaughtError: () => {} }).render(<App />);
