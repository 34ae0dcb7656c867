// What works in the background, in one piece that is loaded behind the first page. The controllers read what lamps and
// light strings say, and put their readers in place as they load.

// Before all others, which decipher firmware as they load.
import '../../platform/ciphers/provided';
import '../../cloud/vorenta';
import '../../effects';

export {Mesh} from '../../runtime/Mesh';
