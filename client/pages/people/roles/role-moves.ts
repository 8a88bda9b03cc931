import { useState } from "react";
import { holdsWords } from "../../../../contract/fold-words";
import { asOperation } from "../../../common/request/answer-texts";
import { useService } from "../../../common/request/use-service";
import type { Option } from "../../../parts/form/options";
import { none, toOptions } from "../../../parts/form/options";
import { administration } from "../messages";

/** Without the role, or with it. */
export type Side = "current" | "assigned";

interface Moves {
  /** Where everybody goes but those below. Without it they stay where they are. */
  all?: Side;
  single: ReadonlyMap<string, { label: string; side: Side }>;
}

/** Of an organisation's people no more are drawn. The others are found by searching. */
const maxDrawn = 200;

interface Asked {
  word: string;
  limit?: number;
  roleId?: string;
  holds?: "Y" | "N";
}

/** The people of a client, as far as they are drawn, and how many match. */
export function useUsers(clientId: string, asked?: Asked) {
  const query = useService(
    administration,
    "loadUsers",
    clientId === none || !asked ? undefined : { clientId: Number(clientId), limit: maxDrawn, ...asked },
    { ...asOperation("loadUsers"), keepPrevious: true },
  );
  const options = toOptions(query.data?.users, (user) => [user.userId, user.userName]);
  return { query, options, total: query.data?.total ?? 0 };
}

const noMoves: Moves = { single: new Map() };

/** One of the two lists: what the service has, and the moves that are not saved yet. */
function useSide(
  side: Side,
  { clientId, roleId, moves }: { clientId: string; roleId: string; moves: Moves },
) {
  const [word, search] = useState("");
  // Those who leave the list make room for others.
  const limit = maxDrawn * (2 + Math.floor(moves.single.size / maxDrawn));
  const held = { word, limit, roleId, holds: side === "assigned" ? "Y" : "N" } as const;
  const asked = moves.all === side ? { word, limit } : moves.all || roleId === none ? undefined : held;
  const { query, options, total } = useUsers(clientId, asked);
  const staying = asked ? options.filter(({ value }) => !moves.single.has(value)).slice(0, maxDrawn) : [];
  const matching = [...moves.single].filter(([, to]) => holdsWords(to.label, word));
  const coming = matching.flatMap(([value, to]) => (to.side === side ? [{ value, label: to.label }] : []));
  const leaving = matching.length - coming.length;
  return {
    users: [...staying, ...coming],
    total: (asked ? total - leaving : 0) + coming.length,
    query,
    isWaiting: asked !== undefined && clientId !== none && (query.isLoading || !query.data),
    word,
    search,
  };
}

/** The people of a client by whether they hold a role, with the moves that are not saved yet. */
export function useRoleMoves(clientId: string, roleId: string) {
  const [moves, setMoves] = useState(noMoves);
  const of = { clientId, roleId, moves };
  const sides = { current: useSide("current", of), assigned: useSide("assigned", of) };
  const holders = useUsers(clientId, roleId === none ? undefined : { word: "", roleId, holds: "Y" });
  const moveTo = (to: Side, users: Option[]) => {
    const single = new Map(moves.single);
    // Back to where the service has them.
    for (const { value, label } of users) if (!single.delete(value)) single.set(value, { label, side: to });
    setMoves({ ...moves, single });
  };
  return {
    moves,
    sides,
    /** How many hold the role now. */
    holders: holders.total,
    isWaiting: sides.current.isWaiting || sides.assigned.isWaiting,
    move: (user: Option, to: Side) => moveTo(to, [user]),
    /** After a search, only those whom it shows. */
    moveAll(to: Side) {
      const from = sides[to === "assigned" ? "current" : "assigned"];
      if (from.word.trim()) moveTo(to, from.users);
      else setMoves({ all: to, single: new Map() });
    },
    forget: () => setMoves(noMoves),
  };
}

export type RoleMoves = ReturnType<typeof useRoleMoves>;
