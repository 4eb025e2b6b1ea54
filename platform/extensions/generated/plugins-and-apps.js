// Written by build-catalogues.js. Do not edit by hand.

// prettier-ignore
export const PACKAGED_PLUGINS = [
  {
    "name": "disk-space",
    "description": "Warns before a disk is full, and tells how fast it fills up.",
    "category": "Environment",
    "keywords": [
      "monitoring",
      "storage"
    ],
    "source": "./plugins/disk-space"
  },
  {
    "name": "release-notes",
    "description": "Writes release notes from merged pull requests.",
    "category": "Writing",
    "keywords": [
      "changelog",
      "Git"
    ],
    "source": "./plugins/release-notes"
  }
];

// prettier-ignore
export const APPS_CATALOG = [
  {
    "id": "demo-page",
    "name": "Demo page",
    "description": "A page that greets you, without dependencies: the smallest example of the Tavrel extension page interface.",
    "beta": true,
    "source": "./apps/demo-page"
  },
  {
    "id": "demo-server",
    "name": "Demo server",
    "description": "A page with a view that comes from the app's own server: the smallest example of an app with a program.",
    "beta": true,
    "source": "./apps/demo-server"
  }
];
