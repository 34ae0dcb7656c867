/** The display name of the edition. The root component is registered under it, and texts and effect lists depend on it. */
export const appIdentity = {name: 'Vorenta', displayName: 'Vorenta'};
