#!/usr/bin/env bash
# The journeys with a real Keycloak, for machines that have Java and Maven.
set -euo pipefail
cd "$(dirname "$0")/.."

version=26.7.3
port=8499
if ! command -v java >/dev/null || ! command -v mvn >/dev/null; then
  echo "Without Java and Maven, the journeys with a Keycloak are left out."
  exit
fi
server=$(mktemp -d)
trap 'rm -rf "$server"' EXIT
archive=org.keycloak:keycloak-quarkus-dist:$version:zip
# Maven also writes into the folder where it runs.
if ! (cd "$server" && mvn -B dependency:unpack -Dartifact=$archive -DoutputDirectory="$server") >"$server/log" 2>&1; then
  echo "Keycloak $version could not be fetched, so the journeys with it are left out."
  exit
fi
export KC_BOOTSTRAP_ADMIN_USERNAME=admin KC_BOOTSTRAP_ADMIN_PASSWORD=Concern-2026
# In a process group of its own: the script starts others.
setsid bash "$server/keycloak-$version/bin/kc.sh" start-dev --http-host=127.0.0.1 --http-port=$port >"$server/log" 2>&1 &
keycloak=$!
trap 'kill -- -$keycloak; wait $keycloak || true; rm -rf "$server"' EXIT
until (: </dev/tcp/127.0.0.1/$port) 2>/dev/null; do
  kill -0 $keycloak 2>/dev/null || { cat "$server/log"; exit 1; }
  sleep 1
done
KEYCLOAK_URL=http://127.0.0.1:$port/ npx playwright test --project keycloak
