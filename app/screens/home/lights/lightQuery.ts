/** What the page of lights asks for. Empty texts ask for everything. */
export interface LightQuery {
  meshName: string;
  groupName: string;
  /** "online" or "offline" */
  status: string;
  /** part of the name, or the whole MAC */
  name: string;
}

export const noQuery: LightQuery = {meshName: '', groupName: '', status: '', name: ''};
