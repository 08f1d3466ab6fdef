import { readFileSync } from 'node:fs';
import { extname } from 'node:path';
import type { MainWindowOptions, SchemeResponse } from '../types.ts';

const NO_WINDOWS = readFileSync(new URL('../page/no-windows.js', import.meta.url), 'utf8');
const GUARD = readFileSync(new URL('../page/guard.js', import.meta.url), 'utf8');
const BRIDGE_INSIDE = readFileSync(new URL('../page/bridge-inside.js', import.meta.url), 'utf8');
const BRIDGE_OUTSIDE = readFileSync(new URL('../page/bridge-outside.js', import.meta.url), 'utf8');
const MENU_BAR = readFileSync(new URL('../page/menu-bar.js', import.meta.url), 'utf8');
const DIALOGS = readFileSync(new URL('../page/dialogs.js', import.meta.url), 'utf8');
const TOOLS = readFileSync(new URL('../page/tools.js', import.meta.url), 'utf8');
const THEME_STYLE = readFileSync(new URL('../page/theme.css', import.meta.url), 'utf8');
const MENU_BAR_STYLE = readFileSync(new URL('../page/menu-bar.css', import.meta.url), 'utf8');
const DIALOGS_STYLE = readFileSync(new URL('../page/dialogs.css', import.meta.url), 'utf8');

/** The world in which the shell's scripts run: they see the page, the page doesn't see them. */
export const SHELL_WORLD = 'kabuk';

export interface PageScript {
  source: string;
  worldName?: string;
}

/** Keeps a page inside its window. */
export const guardScripts: readonly PageScript[] = [
  { source: NO_WINDOWS },
  { source: GUARD, worldName: SHELL_WORLD },
];
export const dialogsScript: PageScript = { source: DIALOGS, worldName: SHELL_WORLD };

/** In order: the page's half listens before the shell's half hands over the port. */
export const mainWindowScripts = (bridgeScript: string): PageScript[] => [
  { source: `{\nconst runBridge = (channel) => {\n${bridgeScript}\n};\n${BRIDGE_OUTSIDE}\n}` },
  ...guardScripts,
  ...[MENU_BAR, DIALOGS, TOOLS, BRIDGE_INSIDE].map((source) => ({ source, worldName: SHELL_WORLD })),
];

function pictureAddress(path: string): string {
  const type = extname(path) === '.svg' ? 'svg+xml' : 'png';
  return `data:image/${type};base64,${readFileSync(path, 'base64')}`;
}

/** The document around the program's page. It holds the menu bar and never leaves its place. */
export function framePage({
  title,
  url,
  iconPath,
  backgroundColor,
}: Pick<MainWindowOptions, 'title' | 'url' | 'iconPath' | 'backgroundColor'>): SchemeResponse {
  const policy = "default-src 'none'; style-src 'unsafe-inline'; img-src data:; frame-src http: https:";
  return {
    status: 200,
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Content-Security-Policy': policy },
    body: `<!doctype html>
<html lang="tr" style="--first-color: ${backgroundColor}">
<meta charset="utf-8">
<title>${title}</title>
<link rel="icon" href="${iconPath ? pictureAddress(iconPath) : 'data:,'}">
<style>${THEME_STYLE}${MENU_BAR_STYLE}${DIALOGS_STYLE}</style>
<div role="menubar" aria-label="Program menüsü"></div>
<iframe src="${url}" title="${title}"></iframe>
`,
  };
}

/** The empty document on which a box stands alone. */
export const dialogPage = `<!doctype html>
<html lang="tr" class="alone">
<meta charset="utf-8">
<style>${THEME_STYLE}${DIALOGS_STYLE}</style>
`;
