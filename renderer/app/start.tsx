import { createRoot } from 'react-dom/client';
import '#kit/theme/styles.css';
import { App } from './app.tsx';
import { loadDeferred } from './deferred.tsx';

/** The first screen stands by then, and nobody has signed in yet. */
const REST_AFTER_MS = 700;

const root = document.getElementById('root');
if (!root) throw new Error('Uygulama kökü (#root) bulunamadı.');
// The screen that stands in for a failed one reports the failure itself, once.
createRoot(root, { onCaughtError: () => {} }).render(<App />);
setTimeout(loadDeferred, REST_AFTER_MS);
