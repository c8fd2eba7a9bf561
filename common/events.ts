/** The events service Brivora, where DJs plan their gigs with their clients. */
export interface BrivoraRequests {
  /** Reads from the service. Answers its JSON. */
  'brivora:fetch': (request: BrivoraFetchRequest) => object | null;
  /** Whether this run or its build names the service's address. */
  'brivora:has-address': () => boolean;
}

export interface BrivoraFetchRequest {
  /** Below the service's address, with its query. */
  path: string;
  method?: string;
  accessToken: string;
}
