/** Why an update did not come about, as the user reads it. Other failures are for the log. */
export class Reason extends Error {
  name = 'Reason';
}
