/** Why something did not come about, as the user reads it. The messages of other failures are for the log. */
export class Reason extends Error {
  name = 'Reason';
}
