import { CircleCheckIcon, InfoIcon, OctagonAlertIcon } from 'lucide-react';
import { Toaster } from 'sonner';
import { useTheme } from '../theme/theme.ts';
import './toasts.css';

/** The window's one toast host, beside the screens, so that toasts outlive a change of screen. */
export function ThemedToaster() {
  const { isDark } = useTheme();
  return (
    <Toaster
      position="bottom-right"
      theme={isDark ? 'dark' : 'light'}
      richColors
      closeButton
      expand
      visibleToasts={5}
      containerAriaLabel="Bildirimler"
      toastOptions={{ closeButtonAriaLabel: 'Bildirimi kapat' }}
      icons={{
        success: <CircleCheckIcon className="size-4" />,
        info: <InfoIcon className="size-4" />,
        error: <OctagonAlertIcon className="size-4" />,
      }}
    />
  );
}
