// The entry of the front-end script, which every page loads at the end of its body.

import { installBuiltInAssets } from './local_assets';
import { startPage } from './pages';

installBuiltInAssets();
startPage();
