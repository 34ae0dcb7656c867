/** What a failure says of itself; not everything that is thrown is an error. */
export const messageOf = (failure: unknown): string => (failure instanceof Error ? failure.message : String(failure));
