import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { MainWindow, MainWindowOptions, Shell } from '#shell/types.ts';
import { APP_ENTRY_URL } from '../../security/app-url.ts';
import { type DynamicRoute, serveRenderer } from './scheme.ts';
import { applySessionPolicy, hardenWebContents } from './security.ts';

export const BRIDGE_SCRIPT = readFileSync(new URL('./bridge.js', import.meta.url), 'utf8');

export interface WindowOptions {
  /** The folder of the window's built files. */
  rendererDir: string;
  dynamicRoutes: readonly DynamicRoute[];
  isDev: boolean;
  /** false draws into memory only. */
  show: boolean;
  /** The development server's page, loaded in place of the built one. */
  devServerUrl?: string;
  onBridgeCall: MainWindowOptions['onBridgeCall'];
}

/** How the window looks before its page does. */
const LOOK = {
  title: 'Zevra',
  size: { width: 1500, height: 950 },
  minSize: { width: 1100, height: 700 },
  backgroundColor: '#F5F7FA',
};

/** Lets the window come up while the program still opens its data. */
export const warmUpWindow = (shell: Shell, { show, isDev }: Pick<WindowOptions, 'show' | 'isDev'>) =>
  shell.warmUp({ ...LOOK, show, developerTools: isDev });

export function createMainWindow(shell: Shell, options: WindowOptions): Promise<MainWindow> {
  const { rendererDir, dynamicRoutes, isDev, show, devServerUrl, onBridgeCall } = options;
  const devOrigin = devServerUrl && new URL(devServerUrl).origin;
  return shell.openMainWindow({
    ...LOOK,
    url: devServerUrl ?? APP_ENTRY_URL,
    iconPath: fileURLToPath(new URL('./icon.svg', import.meta.url)),
    show,
    developerTools: isDev,
    policy: {
      answer: applySessionPolicy(serveRenderer(rendererDir, dynamicRoutes), devOrigin),
      ...hardenWebContents((url) => shell.openExternal(url), devOrigin),
    },
    bridgeScript: BRIDGE_SCRIPT,
    onBridgeCall,
  });
}
