/*
 * Lists the members of a group that the server manages, lets a swipe remove one, and opens a
 * dialog to add more. One server object, made on the first render, reads pages of members and of
 * candidates and passes them to state setters, so an answer redraws the list by itself. Search
 * text narrows the loaded lights at once, and a debounced read then asks the server for the same
 * text. Adding and removing hold the busy flag, which the parent owns, until their promise
 * settles.
 */
import {useEffect, useMemo, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {firstLightPages} from '../../../cloud/vorenta/lightPages';
import {getNodesInCloudGroup} from '../../../common/groupQueries';
import {withNamePart} from '../../../common/nodeFilters';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {useNoAnswer} from '../../../shell/noAnswer';
import {StaleNotice} from '../../../shell/StaleNotice';
import {margin, space} from '../../../shell/theme';
import {useAgain} from '../../../shell/useAgain';
import {ActivityIndicatorModal, List, Row, SwipeRow, Text} from '../../../shell/widgets';
import {listedMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {debounced} from '../../../utils/debounced';
import {CandidateDialog} from './CandidateDialog';
import {emptyFace} from './faces';
import type {EditContext} from './groupEdits';
import {MembersFrame} from './MembersFrame';
import type {MembersProps} from './MeshMembers';
import {type CandidateFilters, createServerMembers, noFilters} from './serverMembership';

const SEARCH_PACE = {quietMs: 1000, mostMs: 5000};

/** What the phone has stored stands in until the server answers, and when it does not: unless some members are missing. */
function useStoredMembers(group: MeshGroup): readonly MeshNode[] {
  const ndata = useSelector(({device}: RootState) => device.ndata);
  return useMemo(() => {
    // Meshes are queried one at a time so that each light can carry the name of its own mesh in
    // `mn`, which the row shows. The spread makes a copy, so the nodes in the store stay as they
    // are.
    const members = listedMeshes(ndata).flatMap((mesh) =>
      getNodesInCloudGroup({meshs: [mesh], group}).map((node) => ({...node, mn: mesh.c_client_config.name})),
    );
    // With a totalCnt of 5 and 4 lights found, the result is empty rather than a list that looks
    // complete. An absent totalCnt equals no length and gives an empty list too. Sorting in place
    // is fine, as flatMap has just made this array; lights without an id count as 0 and come
    // first.
    return members.length === group.totalCnt ? members.sort((one, other) => (one.id ?? 0) - (other.id ?? 0)) : [];
  }, [ndata, group]);
}

/** Members in all meshes of the account. */
export const ServerMembers = (props: Omit<MembersProps, 'navigation'> & {edits: EditContext}) => {
  const {group, edits, search, tools, isAdding, setAdding, isBusy, setBusy} = props;
  const [members, showMembers] = useState(firstLightPages);
  const [candidates, showCandidates] = useState(firstLightPages);
  const [filters, setFilters] = useState(noFilters);
  // The server object outlives the render that made it, so it reads the search through this ref. A
  // plain `search` in its closure would stay at the first text.
  const latestSearch = useRef(search);
  latestSearch.current = search;
  const [server] = useState(() => {
    const shown = {members: showMembers, candidates: showCandidates, search: () => latestSearch.current};
    const made = createServerMembers(edits, shown);
    return {...made, readSoon: debounced(made.read, SEARCH_PACE)};
  });

  useEffect(() => {
    void server.read();
    // The cleanup drops a read that is still waiting when the list goes away.
    return server.readSoon.cancel;
  }, [server]);
  // Effects also run on mount, where the read above has already started. Comparing with the last
  // text seen keeps that first run from asking a second time.
  const searched = useRef(search);
  useEffect(() => {
    if (searched.current !== search) server.readSoon();
    searched.current = search;
  }, [search, server]);

  // The dialog opens with its lights.
  const [isReady, setReady] = useState(false);
  // Readiness is reset as well, so the next opening waits for a new list of candidates instead of
  // showing the old one.
  const close = () => {
    setAdding(false);
    setReady(false);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the filters reads by itself
  useEffect(() => {
    if (isAdding) void server.candidates.first(filters).then(() => setReady(true));
  }, [isAdding, server]);
  // The new filters are passed on directly, because `filters` keeps its old value until the next
  // render.
  const filter = (next: CandidateFilters) => {
    setFilters(next);
    void server.candidates.first(next);
  };

  const stored = useStoredMembers(group);
  // Only a missing list falls back to the stored one; an empty list from the server counts as an
  // answer. The name filter applies to both, so a list read for "La" already shrinks when "Lamp"
  // is typed.
  const lights = withNamePart(members.lights ?? stored, search);
  // A search without hits also gives an empty list, but says nothing about the group, hence the
  // check of the search text.
  const isEmptied = members.lights?.length === 0 && !search;
  useEffect(() => {
    // Whatever joins next need not be of the same model.
    if (isEmptied) setFilters((before) => ({...before, model: undefined}));
  }, [isEmptied]);

  const {totalCnt = 0, onlineCnt = 0, faultyCnt = 0} = group;
  const refresh = () => void server.read();
  useAgain(members.hasFailed && !members.isLoading, refresh);
  const noAnswer = useNoAnswer(refresh, members.isLoading);
  // The flag is cleared on failure too; otherwise the page would stay busy.
  const run = (work: Promise<void>) => {
    setBusy(true);
    void work.finally(() => setBusy(false));
  };
  return (
    <>
      <MembersFrame
        tools={tools}
        counts={[
          {label: t('All'), value: totalCnt},
          {label: t('Online'), value: onlineCnt},
          {label: t('Fault'), value: faultyCnt, color: 'failure'},
        ]}
        busy={isBusy ? t('Waiting') : undefined}
        foot={
          lights.length > 0 && (
            <StaleNotice hasFailed={members.hasFailed} onRefresh={refresh} isLoading={members.isLoading} />
          )
        }
      >
        <List
          rows
          items={lights}
          keyOf={({m}) => m}
          ListHeaderComponent={<ColumnNames />}
          draw={(light) => (
            <SwipeRow right={{label: `${light.n}, ${t('Remove')}`, onPress: () => run(server.remove(light))}}>
              <Row label={light.n} value={light.mn} />
            </SwipeRow>
          )}
          refreshing={members.isLoading}
          onRefresh={refresh}
          onEndReached={server.members.next}
          loading={members.isLoading ? t('FetchingDataFromServer') : undefined}
          failed={members.hasFailed ? noAnswer : undefined}
          empty={emptyFace(props)}
        />
      </MembersFrame>
      <ActivityIndicatorModal visible={isAdding && !isReady} text={t('Waiting')} onRequestClose={close} />
      {isAdding && isReady && (
        <CandidateDialog
          group={group}
          pages={candidates}
          filters={filters}
          onFilter={filter}
          onRefresh={() => void server.candidates.first(filters)}
          onEnd={server.candidates.next}
          onClose={close}
          onAdd={(chosen) => {
            // The dialog closes before the work starts, so the busy text of the frame is in view
            // while lights are added.
            close();
            run(server.add(chosen));
          }}
        />
      )}
    </>
  );
};

/**
 * Heads the two texts of a row: the light's name on the left, its mesh on the right.
 */
const ColumnNames = () => (
  <View style={styles.columns}>
    <Text kind="second" color="barSoft">
      {t('Name')}
    </Text>
    <Text kind="second" color="barSoft">
      {t('Mesh')}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  columns: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    paddingHorizontal: margin.card,
    paddingBottom: space.xs,
  },
});
