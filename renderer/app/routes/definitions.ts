import type { LucideIcon } from 'lucide-react';
import type { EkranOzetTanimi } from '#kit/ozet/ozet-tanimi.ts';
import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import type { Screen } from './lazy-screen.ts';

export type SearchParams = Readonly<Record<string, unknown>>;

/** Where a former address leads now, and what becomes of its search parameters. */
export interface RedirectTarget {
  to: string;
  /** Parameters that the target gets unless the caller already had them. */
  search?: SearchParams;
  /** Parameter name, then its old value, then the parameters that replace it. */
  mapSearch?: Readonly<Record<string, Readonly<Record<string, SearchParams>>>>;
  /** Parameters that are dropped when their value has no mapping. */
  dropUnmapped?: readonly string[];
}

/** One screen of a module, or the former address of one. */
export interface RouteDefinition {
  /** Absolute, in Turkish kebab case: "/musteri/cari-yaslandirma". */
  path: string;
  /** Shown in the menu, above the screen and in the search. */
  title: string;
  /** Menu group when it isn't the module's own. */
  group?: string;
  /** Menu section within the group. */
  section?: string;
  /** One sentence on what the screen does; the search finds it. */
  description?: string;
  /** What the strip says while the screen publishes no summary of its own. */
  ozet?: EkranOzetTanimi;
  icon?: LucideIcon;
  /** Made with `lazyScreen`. */
  component?: Screen;
  /** Without it the menu entry is locked. The operations behind the screen check it again. */
  permission?: Permission;
  /** Reached from another screen or the search, not from the menu. */
  hidden?: boolean;
  /** Begins anew with another company: a calculator, whose result belongs to the one that is selected. */
  perCompany?: boolean;
  /** What its address names belongs to no company, and stays open with another one. */
  sharedRecords?: boolean;
  /** Path of the menu entry after which this one stands. */
  navAfter?: string;
  redirect?: RedirectTarget;
  devOnly?: boolean;
}

export type WindowModuleId = 'genel-bakis' | ModuleId;

/** An area of the program with its screens. */
export interface ModuleDefinition {
  /** The same id switches the module on or off for a user. */
  id: WindowModuleId;
  title: string;
  /** Menu group; the overview's group when absent. */
  group?: string;
  order: number;
  icon: LucideIcon;
  helpTopics: readonly string[];
  /** Codes of its reports. */
  reports: readonly string[];
  routes: readonly RouteDefinition[];
}
