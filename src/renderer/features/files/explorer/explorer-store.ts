import type { TrailSegment } from '../../../../domain/files/explorer-trail'
import { type ExplorerVisits, NO_VISITS } from '../../../../domain/files/explorer-visits'
import type { CreationKind } from '../../../../domain/files/file-operations'
import type { DirectoryListing, FileSearchResult } from '../../../../domain/files/file-records'
import { type ExplorerLocation, newLocation } from '../../../../domain/files/file-tree'
import type { TransferPlan } from '../../../../domain/files/transfer-plan'
import type { TreeSelection } from '../../../../domain/files/tree-selection'
import { featureStore } from '../../../model/state/feature-store'
import { stillShown } from '../../../model/state/still-shown'

/** What the explorer knows of one machine. It begins anew with another. */
export interface ExplorerState extends FolderFields, SearchFields, ActionFields {
  machineId: string | null
  /** The banner's text. */
  error: string | null
}

interface FolderFields {
  location: ExplorerLocation
  visits: ExplorerVisits
  /** The root that the explorer has last gone to by itself. Null stands for the home folder. */
  followedRoot: string | null | undefined
  listings: ReadonlyMap<string, DirectoryListing>
  /** The newest request for each folder that is being listed. Only its answer counts. */
  listingRequests: ReadonlyMap<string, Promise<DirectoryListing>>
  /** Another object for each navigation, by which late answers know that they are. */
  navigation: object
  loading: boolean
  refreshing: boolean
}

interface SearchFields {
  isSearchOpen: boolean
  query: string
  includeExcluded: boolean
  /** Null while the query is blank, and until its answer is there. */
  search: FileSearchResult | null
  searching: boolean
  /** Grows when the files may have changed. */
  searchRound: number
}

interface ActionFields {
  runningBatchIds: readonly string[]
  nameEdit: InlineNameEdit | null
  menu: ExplorerMenuRequest | null
  locationPopup: LocationPopupRequest | null
  /** Entries for which the user is asked for a folder. */
  destinationRequest: DestinationRequest | null
  /** A transfer that waits for the user's word on names that are taken. */
  conflictPlan: TransferPlan | null
  /** The folder that would take what is being dragged. */
  dropTarget: string | null
}

/** A name that is being typed in the tree. */
export type InlineNameEdit = { directory: string; value: string } & (
  | { kind: CreationKind }
  | { kind: 'rename'; path: string }
)

export interface ExplorerMenuRequest {
  x: number
  y: number
  fromKeyboard?: boolean
  paths: readonly string[]
  /** Where new entries go. */
  directory: string
}

/** What opens above the trail: a folder's surroundings, the same with a field for a path, or the folded segments. */
export type LocationPopupRequest =
  { kind: 'folder' | 'typed-path'; path: string } | { kind: 'hidden'; segments: readonly TrailSegment[] }

export interface DestinationRequest {
  kind: TransferPlan['kind']
  paths: readonly string[]
  proposal: string
}

export const explorer = featureStore(() => newExplorerState(null))

export function newExplorerState(machineId: string | null): ExplorerState {
  return {
    machineId,
    error: null,
    location: newLocation(''),
    visits: NO_VISITS,
    followedRoot: undefined,
    listings: new Map(),
    listingRequests: new Map(),
    navigation: {},
    loading: false,
    refreshing: false,
    isSearchOpen: false,
    query: '',
    includeExcluded: false,
    search: null,
    searching: false,
    searchRound: 0,
    runningBatchIds: [],
    nameEdit: null,
    menu: null,
    locationPopup: null,
    destinationRequest: null,
    conflictPlan: null,
    dropTarget: null,
  }
}

export function changeLocation(change: (location: ExplorerLocation) => Partial<ExplorerLocation>): void {
  explorer.setState(({ location }) => ({ location: { ...location, ...change(location) } }))
}

/** How often its user has chosen an entry. */
let choiceCount = 0

/** For a choice of the user's. */
export function select(selection: TreeSelection): void {
  choiceCount++
  changeLocation(() => ({ selection }))
}

/** After a wait, the returned question tells whether the user has chosen nothing else meanwhile. */
export function stillChosen(): () => boolean {
  const countBefore = choiceCount
  return () => choiceCount === countBefore
}

export function isChangingFiles({ runningBatchIds }: ExplorerState): boolean {
  return runningBatchIds.length > 0
}

/** After a wait, the returned question tells whether the explorer has gone nowhere else meanwhile. */
export function stillHere(): () => boolean {
  const { navigation } = explorer.getState()
  const isStillShown = stillShown('machine')
  return () => explorer.getState().navigation === navigation && isStillShown()
}
