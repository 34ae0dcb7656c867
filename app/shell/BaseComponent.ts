import {Component} from 'react';

/** What pages that are classes derive from. It adds nothing of its own. */
export class BaseComponent<Props = object, State = object> extends Component<Props, State> {}
