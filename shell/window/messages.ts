// What the scripts in `shell/page` and the program tell each other.

import type { Size } from '../types.ts';

export interface Area extends Size {
  x: number;
  y: number;
}

export type CallMessage = Record<string, unknown>;

export interface ListItems {
  part: string;
  field: string;
  items: unknown[];
}

/** From the page to the program, as JSON over one binding. */
export type PageMessage =
  /** A call of the page's bridge; its answer goes back under the same id. */
  | { kind: 'call'; id: number; message: CallMessage }
  /** Items of a long list that stands empty in the message of the call that follows. */
  | ({ kind: 'items'; id: number } & ListItems)
  /** A link or script wanted a new window. */
  | { kind: 'open'; url: string }
  | { kind: 'menu'; menu: number; item: number }
  | { kind: 'accelerator'; accelerator: string }
  | { kind: 'focus'; focused: boolean }
  | { kind: 'resized'; screen: Size };

/** A menu as the bar draws it. */
export interface MenuView {
  label: string;
  items: readonly ('separator' | { label: string; accelerator?: string })[];
}

/** One folder as the shell's own file dialog shows it. */
export interface FolderView {
  kind: 'open' | 'open-many' | 'save' | 'folder';
  title: string;
  folder: string;
  entries: readonly { name: string; isFolder: boolean }[];
  /** The file's name in a save dialog. */
  name: string;
  filters: readonly string[];
  /** Which of the filters is in force. */
  filter: number;
}

export interface FolderAnswer {
  /** `enter` is a double click on an entry. */
  action: 'up' | 'cancel' | 'accept' | 'enter';
  chosen: string[];
  name: string;
  filter: number;
}

/** The page's end of the bridge, given to the program's bridge script as `channel`. */
export interface BridgeChannel {
  call(message: CallMessage): Promise<unknown>;
  onEvent(listener: (event: string, payload: unknown) => void): void;
}
